import { ChangeDetectionStrategy, Component, computed, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDates } from '@core/services/dates';

export interface CoreMessageAuthor {
  readonly fullname: string;
  readonly picture?: string;
}

/**
 * One message in a `core-message-list`. Its content is the text; what has the attribute "after" stands beside it:
 *
 *     <core-message [isMine]="true" [time]="message.timecreated">
 *       <core-format-text [text]="message.text" />
 *       <button after …>…</button>
 *     </core-message>
 */
@Component({
  selector: 'core-message',
  imports: [CoreExternalContentDirective, CoreIconComponent, CoreTranslatePipe],
  template: `
    @if (author(); as author) {
      <img
        core-external-content
        aria-hidden="true"
        [src]="author.picture"
        [alt]="'core.pictureof' | translate: { $a: author.fullname }"
      />
    }
    <div class="bubble">
      @if (author(); as author) {
        <h2>{{ author.fullname }}</h2>
      }
      <div class="text"><ng-content /></div>
      @if (isWaiting()) {
        <core-icon name="time" role="img" [attr.aria-label]="'core.notsent' | translate" />
      } @else {
        <time>{{ timeOfDay() }}</time>
      }
    </div>
    <ng-content select="[after]" />
  `,
  styleUrl: './message.scss',
  // A conversation has thousands, and each letter typed below them would look through them all.
  changeDetection: ChangeDetectionStrategy.OnPush,
  host: { '[class.mine]': 'isMine()', '[class.named]': 'author()', '[class.waiting]': 'isWaiting()' },
})
export class CoreMessageComponent {
  /** When it was written, in milliseconds. */
  readonly time = input.required<number>();
  /** Whether the user has written it. */
  readonly isMine = input(false);
  /** Not on the site yet. */
  readonly isWaiting = input(false);
  /** Who has written it, where more than two talk. */
  readonly author = input<CoreMessageAuthor>();

  private readonly dates = inject(CoreDates);
  private readonly lang = inject(CoreLangProvider);

  protected readonly timeOfDay = computed(() =>
    this.dates.date(this.time()).format(this.lang.instant('core.dftimedate')),
  );
}
