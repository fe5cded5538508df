/*
 * Shows a note about work that has not reached the site, in one of two forms chosen by `passes`.
 * Both take their entries from the shared notice service through `items`, from which the colour,
 * the names and the text are derived. The form within the page records its entries as seen by
 * itself; the one that comes over pages does so when the user closes it.
 */
import { Component, computed, effect, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreUnsentPlaces } from '@core/course/unsent-places.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { action } from '@core/services/action';
import { CoreKeyboard } from '@core/services/keyboard.service';
import { CoreSeenWork } from '@core/sync/seen-work.service';
import { CoreUnsentNotice } from '@core/sync/unsent-notice.service';
import { IonButton } from '@ionic/angular/ion-button';

/**
 * Passed on so that one `import()` of this file brings both the service and the component to
 * `CoreLateNotice`.
 */
export { CoreUnsentNotice };

/**
 * Tells what has not reached the site, and leads there. It stands on the first pages for as long as that is so. What was
 * refused while its user is elsewhere comes over any page, until they have seen it.
 */
@Component({
  selector: 'core-unsent-notice',
  imports: [CoreIconComponent, CoreNoteComponent, CoreTranslatePipe, IonButton],
  template: `
    <div aria-live="polite">
      @if (items().length && !keyboard.isOpen()) {
        <core-note [kind]="isRefused() ? 'error' : 'warning'">
          <div class="line">
            <div class="core-row-text">
              @if (names().length > 1) {
                <strong>{{ 'core.notsent' | translate }}</strong>
                <small>
                  @for (name of names(); track name) {
                    <span>{{ name }}</span>
                  }
                </small>
              } @else {
                <strong>{{ names()[0] }}</strong>
                <small>{{ state().text | translate: { $a: state().reason } }}</small>
              }
            </div>
            <ion-button size="small" fill="clear" [disabled]="view.running()" (click)="view()">
              {{ 'core.view' | translate }}
            </ion-button>
            @if (passes()) {
              <ion-button size="small" fill="clear" [attr.aria-label]="'core.close' | translate" (click)="close()">
                <core-icon slot="icon-only" name="close" />
              </ion-button>
            }
          </div>
        </core-note>
      }
    </div>
  `,
  styleUrl: './unsent-notice.scss',
  host: { '[class.passes]': 'passes()' },
})
export class CoreUnsentNoticeComponent {
  /** Whether it comes over the pages, and goes. */
  readonly passes = input(false);

  private readonly navigation = inject(CoreNavigation);
  private readonly notice = inject(CoreUnsentNotice);
  private readonly places = inject(CoreUnsentPlaces);
  private readonly seen = inject(CoreSeenWork);

  protected readonly keyboard = inject(CoreKeyboard);
  protected readonly items = computed(() => {
    if (this.passes()) {
      return this.notice.untold();
    }
    return this.notice.isFirstPage() ? this.notice.items() : [];
  });
  protected readonly isRefused = computed(() => this.items().some(({ reason }) => reason));
  /**
   * Entries of one name count once, which also keeps the keys of the template's loop unique: A, A,
   * B gives two names, while A, A gives one and the layout for a single name.
   */
  protected readonly names = computed(() => [...new Set(this.items().map(({ name }) => name))]);
  /** Of the only one. */
  protected readonly state = computed(() => {
    // Taking apart the first entry throws on an empty list, so this may be read only where `items`
    // has some, as the template does.
    const [{ reason, wait }] = this.items();
    // A reason outranks the wait: a refused entry that also waits for wifi reads as refused.
    return { reason, text: reason ? 'core.refusedwork' : wait === 'wifi' ? 'core.waitsforwifi' : 'core.notsent' };
  });

  protected readonly view = action(async () => {
    // Several names go straight to the list; a single one does so only when its own place did not
    // open.
    if (this.names().length > 1 || !(await this.places.open(this.items()[0]))) {
      await this.places.openList();
    }
  });

  constructor() {
    effect(() => {
      // While something covers the page nothing is recorded; the effect runs again once it is
      // uncovered.
      if (!this.passes() && !this.navigation.isCovered()) {
        this.seen.add(this.items());
      }
    });
  }

  protected close(): void {
    this.seen.add(this.items());
  }
}
