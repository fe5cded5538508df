import { Component, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import type { CorePageName } from '@core/navigation/pages';
import { action } from '@core/services/action';

/** A way from the site home to a page of the courses. */
@Component({
  selector: 'core-sitehome-row',
  imports: [CoreIconComponent, CoreTranslatePipe],
  template: `
    <button type="button" class="core-row" (click)="open()">
      <core-icon [name]="icon()" />
      <span class="core-row-text">{{ text() | translate }}</span>
    </button>
  `,
})
export class CoreSiteHomeRowComponent {
  readonly icon = input.required<string>();
  /** Translation key. */
  readonly text = input.required<string>();
  readonly page = input.required<CorePageName>();

  private readonly nav = inject(CoreNavController);

  protected readonly open = action(() => this.nav.push(this.page()));
}
