import { ChangeDetectionStrategy, Component, TemplateRef, inject, viewChild } from '@angular/core';
import { bringToHeader } from '@core/navigation/header-parts';
import { CoreTabComponent } from './tabs/tab';

/** Shows its content at the end of the header, for components that are no pages themselves. */
@Component({
  selector: 'core-navbar-buttons',
  template: '<ng-template #buttons><ng-content /></ng-template>',
  styles: ':host { display: none; }',
  // Each time that it is looked at, the header is drawn anew. In a template of the site that would go on without an end.
  changeDetection: ChangeDetectionStrategy.OnPush,
})
export class CoreNavBarButtonsComponent {
  private readonly buttons = viewChild.required<TemplateRef<void>>('buttons');

  constructor() {
    bringToHeader({ buttons: this.buttons, shown: inject(CoreTabComponent, { optional: true })?.shown });
  }
}
