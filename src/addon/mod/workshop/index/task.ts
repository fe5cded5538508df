import { Component, computed, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { AddonModWorkshopPhaseTask } from '../workshop.records';

/** Icon, class and, for screen readers, the key of a text: by what the site says of a task. */
const STATES: Readonly<Record<string, readonly [icon: string, look: string, text: string]>> = {
  '': ['close-circle', 'missed', 'addon.mod_workshop.taskmissed'],
  '1': ['checkmark-circle', 'done', 'addon.mod_workshop.taskdone'],
  info: ['information-circle', 'info', 'addon.mod_workshop.taskinfo'],
  null: ['radio-button-off', '', 'addon.mod_workshop.taskopen'],
};

/** Something that the user does in a phase. */
@Component({
  selector: 'li[addon-mod-workshop-task]',
  imports: [CoreFormatTextDirective, CoreIconComponent, CoreTranslatePipe],
  template: `
    <div class="core-row">
      <core-icon role="img" [name]="state()[0]" [class]="state()[1]" [attr.aria-label]="state()[2] | translate" />
      <div class="core-row-text">
        @if (canRun()) {
          <button type="button" (click)="run.emit()">
            <span>{{ task().title }}</span>
          </button>
        } @else {
          <span>{{ task().title }}</span>
        }
        @if (task().details; as details) {
          <core-format-text class="details" [text]="details" />
        }
      </div>
      @if (canRun()) {
        <core-icon [name]="isOutside() ? 'open' : 'arrow-forward'" />
      }
    </div>
  `,
  styleUrl: './task.scss',
})
export class AddonModWorkshopTaskComponent {
  readonly task = input.required<AddonModWorkshopPhaseTask>();
  /** Whether a tap does anything. */
  readonly canRun = input(false);
  /** Whether it is done on the site. */
  readonly isOutside = input(false);
  readonly run = output<void>();

  protected readonly state = computed(() => STATES[String(this.task().completed)] ?? STATES['null']);
}
