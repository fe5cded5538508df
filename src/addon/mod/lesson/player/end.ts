/*
 * Shows the end of a retake from a set of named entries, each of which may be missing. The plain
 * messages are picked in a fixed order by a computed list, while the template reads progress,
 * grade, remaining attempts, review and activity link by name, as each has its own place or form.
 * A review is not started here: its first page is emitted to the parent.
 */
import { Component, computed, input, output } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';
import type { AddonModLessonEolData } from '../lesson.records';

/** In the order in which they show. */
const RESULTS = [
  'notenoughtimespent',
  'numberofpagesviewed',
  'youshouldview',
  'numberofcorrectanswers',
  'displayscorewithessays',
  'displayscorewithoutessays',
  'yourcurrentgradeisoutof',
  'eolstudentoutoftimenoanswers',
  'welldone',
];

/** What a retake came to, and where one may go from here. */
@Component({
  selector: 'addon-mod-lesson-end',
  imports: [
    CoreFormatTextDirective,
    CoreLinkDirective,
    CoreNoteComponent,
    CoreProgressBarComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  template: `
    @if (end()['offline']?.value) {
      <core-note kind="warning">{{ 'addon.mod_lesson.finishretakeoffline' | translate }}</core-note>
    }
    <div class="core-card results">
      @if (end()['gradelesson']) {
        <h2>{{ 'addon.mod_lesson.congratulations' | translate }}</h2>
      }
      @for (message of results(); track $index) {
        <core-format-text [text]="message" />
      }
      @if (showProgress() && end()['progresscompleted']; as progress) {
        <div>
          {{ 'addon.mod_lesson.progresscompleted' | translate: { $a: progress.value } }}
          <core-progress-bar [progress]="progress.value" />
        </div>
      }
      @if (end()['displayofgrade']?.message; as message) {
        <core-format-text [text]="message" />
      }
      @if (end()['modattemptsnoteacher']?.message; as message) {
        <core-format-text [text]="message" />
      }
    </div>
    <div class="core-actions">
      @if (end()['reviewlesson']?.pageid; as pageId) {
        <ion-button fill="outline" (click)="reviewed.emit(pageId)">
          {{ 'addon.mod_lesson.reviewlesson' | translate }}
        </ion-button>
      }
      @if (end().activitylink?.value; as link) {
        @if (link.formatted) {
          <ion-button core-link capture="true" [href]="link.href">
            <core-format-text [text]="link.label" />
          </ion-button>
        } @else {
          <core-format-text [text]="link.label" />
        }
      }
    </div>
  `,
  styles: `
    .results {
      display: flex;
      flex-direction: column;
      gap: var(--space-3);
    }
  `,
})
export class AddonModLessonEndComponent {
  readonly end = input.required<AddonModLessonEolData>();
  /**
   * Not enough by itself: the progress bar also needs a progresscompleted entry in the end data.
   */
  readonly showProgress = input.required<boolean>();
  /** The page at which a review starts. */
  readonly reviewed = output<number>();

  /**
   * Follows the order of RESULTS and not that of the data. If only welldone and
   * numberofpagesviewed are there, the pages viewed come first.
   */
  protected readonly results = computed(() => {
    const end = this.end();
    // The two score messages exclude each other: when the one with essays is there, the one
    // without is left out.
    const names = RESULTS.filter((name) => name !== 'displayscorewithoutessays' || !end['displayscorewithessays']);
    // A missing entry or message becomes an empty list, which flatMap drops, so the template gets
    // no gaps to render.
    return names.flatMap((name) => end[name]?.message ?? []);
  });
}
