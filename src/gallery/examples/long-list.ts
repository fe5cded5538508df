/*
 * Fills a list in pages of 20 until it holds 100 rows, with one refusal on the way. The load
 * action waits, then either reports a failure to the reading or reports success and appends a
 * page. The length of the list decides which rows come next and when the loader goes away.
 */
import { Component, computed, signal } from '@angular/core';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreError } from '@core/services/error';
import { CoreReading } from '@core/services/reading';
import { IonContent } from '@ionic/angular/ion-content';

const PAGE = 20;
const ALL = 100;
/** The page that comes only at the second try. */
const BROKEN = 60;

/** A list that comes page by page. */
@Component({
  selector: 'page-long-list-example',
  imports: [CoreLoadMoreComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>A long list</core-page-header>
    <ion-content>
      <div class="core-column">
        <ul class="core-group">
          @for (number of numbers(); track number) {
            <li>
              <div class="core-row">Row {{ number }}</div>
            </li>
          }
        </ul>
        @if (canLoadMore()) {
          <core-load-more [load]="load" [reading]="reading" />
        }
      </div>
    </ion-content>
  `,
})
export class LongListExample {
  protected readonly numbers = signal<readonly number[]>([]);
  protected readonly canLoadMore = computed(() => this.numbers().length < ALL);
  /**
   * The field load is set further down, so the arrow looks it up only when the reading calls it.
   */
  protected readonly reading = new CoreReading(() => this.load());
  private hasFailed = false;

  protected readonly load = action(async () => {
    await new Promise((resolve) => setTimeout(resolve, 300));
    const { length } = this.numbers();
    // At 60 rows the first call turns the flag to true and fails; the second finds it true, turns
    // it back and appends rows 61 to 80.
    this.hasFailed = length === BROKEN && !this.hasFailed;
    if (this.hasFailed) {
      this.reading.failed(new CoreError('refused', 'Not now.'), 'core.error');
    } else {
      this.reading.succeeded();
      this.numbers.update((numbers) => [...numbers, ...Array.from({ length: PAGE }, (_, row) => length + row + 1)]);
    }
  });
}
