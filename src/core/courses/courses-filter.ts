import { Component, computed, model } from '@angular/core';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';

/** Where the user looks for a course among many. The field loads when it is wanted, since the courses show at the start. */
@Component({
  selector: 'core-courses-filter',
  imports: [CoreDynamicComponent],
  template: '<core-dynamic-component [component]="field" [data]="data()" />',
})
export class CoreCoursesFilterComponent {
  readonly filter = model('');

  protected readonly field = () => import('./courses-search-field').then((m) => m.CoreCoursesSearchFieldComponent);
  protected readonly data = computed(() => ({
    filter: this.filter(),
    filterChange: (filter: string) => this.filter.set(filter),
  }));
}
