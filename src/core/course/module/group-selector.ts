import { Component, input, output } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreGroupInfo } from '../groups.records';

/** Lets the user choose whose part of an activity shows. Nothing where there are no groups. */
@Component({
  selector: 'core-course-group-selector',
  imports: [CoreTranslatePipe],
  template: `
    @if (info().groups.length) {
      <label class="core-field">
        <span>{{ (info().separateGroups ? 'core.groupsseparate' : 'core.groupsvisible') | translate }}</span>
        <select #list (change)="choose(list)">
          @for (group of info().groups; track group.id) {
            <option [value]="group.id" [selected]="group.id === selected()">{{ group.name }}</option>
          }
        </select>
      </label>
    }
  `,
  styles: `
    label {
      margin-bottom: var(--space-4);
    }
  `,
})
export class CoreCourseGroupSelectorComponent {
  readonly info = input.required<CoreGroupInfo>();
  readonly selected = input(0);
  /** The id of the group. */
  readonly chosen = output<number>();

  /** The list names the group that shows, so it waits for the new one, which may not come. */
  protected choose(list: HTMLSelectElement): void {
    const group = Number(list.value);
    list.value = String(this.selected());
    this.chosen.emit(group);
  }
}
