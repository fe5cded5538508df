import { Component, inject, signal } from '@angular/core';
import { CoreSearchBoxComponent } from '@core/components/forms/search-box';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreLangProvider } from '@core/lang/lang.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreCoursesSearchResultsComponent } from './search-results';

/** Finds courses of the site by a text. */
@Component({
  selector: 'page-core-courses-search',
  imports: [
    CoreCoursesSearchResultsComponent,
    CorePageHeaderComponent,
    CoreSearchBoxComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  template: `
    <core-page-header>{{ 'core.courses.searchcourses' | translate }}</core-page-header>
    <ion-content>
      <div class="core-column">
        <core-search-box
          autoFocus="true"
          showClear="false"
          [searchLabel]="label"
          [placeholder]="label"
          (onSubmit)="search($event)"
        />
        @for (search of searches(); track search.number) {
          <core-courses-search-results [text]="search.text" />
        }
      </div>
    </ion-content>
  `,
})
export class CoreCoursesSearchPage {
  protected readonly label = inject(CoreLangProvider).instant('core.courses.search');
  /** The last one only. Each has results of its own, so that late answers to an earlier one show nowhere. */
  protected readonly searches = signal<readonly { readonly number: number; readonly text: string }[]>([]);

  protected search(text: string): void {
    this.searches.update(([last]) => [{ number: (last?.number ?? 0) + 1, text }]);
  }
}
