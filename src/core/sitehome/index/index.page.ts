import { Component, type OnInit, inject, input } from '@angular/core';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSiteHomeIndexComponent } from './index';

@Component({
  selector: 'page-core-sitehome-index',
  imports: [CorePageHeaderComponent, CoreSiteHomeIndexComponent, CoreTranslatePipe],
  template: `
    <core-page-header>{{ 'core.sitehome.sitehome' | translate }}</core-page-header>
    <core-sitehome-index />
  `,
})
export class CoreSiteHomeIndexPage implements OnInit {
  /** Opens at once. */
  readonly module = input<CoreCourseModuleRecord>();

  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly nav = inject(CoreNavController);
  private readonly sites = inject(CoreSitesProvider);

  async ngOnInit(): Promise<void> {
    const module = this.module();
    if (module) {
      await this.helper.openModule(this.nav, module, this.sites.getCurrentSiteHomeId());
    }
  }
}
