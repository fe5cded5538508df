import { Component, computed, input } from '@angular/core';
import { CoreIconComponent } from '../icon';

const ICONS = { info: 'information-circle', warning: 'warning', error: 'alert-circle', success: 'checkmark-circle' };

/**
 * Tells something beside the content: an icon and a text, which may hold links and buttons.
 *
 *     <core-note kind="warning">{{ 'core.hasdatatosync' | translate }}</core-note>
 */
@Component({
  selector: 'core-note',
  imports: [CoreIconComponent],
  template: `
    <core-icon [name]="icon()" />
    <div><ng-content /></div>
  `,
  styleUrl: './note.scss',
  host: { '[class]': 'kind()' },
})
export class CoreNoteComponent {
  readonly kind = input<keyof typeof ICONS>('info');

  protected readonly icon = computed(() => ICONS[this.kind()]);
}
