/*
 * Shows a table of contents in a popover, below notes on the attempt to continue and on browse or
 * review mode. The list is left to the toc component, and the entry that it emits becomes the
 * value with which the popover closes.
 */
import { Component, inject, input } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePopover } from '@core/navigation/popover';
import { MODEBROWSE, MODEREVIEW } from '../scorm-rules';
import type { AddonModScormTocEntry } from '../scorm.records';
import { AddonModScormTocComponent } from './toc';

/** Closes with the part that the user has chosen. */
@Component({
  selector: 'addon-mod-scorm-toc-popover',
  imports: [AddonModScormTocComponent, CoreNoteComponent, CoreTranslatePipe],
  template: `
    @if (attemptToContinue(); as number) {
      <core-note>{{ 'addon.mod_scorm.dataattemptshown' | translate: { number } }}</core-note>
    }
    @if (mode() === MODEBROWSE) {
      <core-note>{{ 'addon.mod_scorm.browsemode' | translate }}</core-note>
    }
    @if (mode() === MODEREVIEW) {
      <core-note>{{ 'addon.mod_scorm.reviewmode' | translate }}</core-note>
    }
    <addon-mod-scorm-toc [toc]="toc()" [current]="current()" (chosen)="popover.close($event)" />
  `,
})
export class AddonModScormTocPopoverComponent {
  readonly toc = input<readonly AddonModScormTocEntry[]>([]);
  readonly current = input<number>();
  /**
   * Unset or 0 shows no note, as the template tests the number for truth.
   */
  readonly attemptToContinue = input<number>();
  readonly mode = input('');

  protected readonly popover = inject(CorePopover);
  /**
   * Templates reach only members of the class, so the imported constants are repeated here.
   */
  protected readonly MODEBROWSE = MODEBROWSE;
  protected readonly MODEREVIEW = MODEREVIEW;
}
