import { Component, afterNextRender, model, viewChild } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';

/** Where the user types a part of a course's name. It takes the focus as soon as it is there. */
@Component({
  selector: 'core-courses-search-field',
  imports: [CoreTranslatePipe, IonSearchbar],
  template: `
    <ion-searchbar
      showCancelButton="focus"
      [placeholder]="'core.courses.filtermycourses' | translate"
      [value]="filter()"
      (ionInput)="filter.set($event.detail.value ?? '')"
      (ionCancel)="filter.set('')"
    />
  `,
})
export class CoreCoursesSearchFieldComponent {
  readonly filter = model('');

  private readonly searchbar = viewChild.required(IonSearchbar);

  constructor() {
    // The button that opened it gets the focus first.
    afterNextRender(() => setTimeout(() => void this.searchbar().setFocus()));
  }
}
