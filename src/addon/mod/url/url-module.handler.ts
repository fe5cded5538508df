import { computed, inject } from '@angular/core';
import type { SiteFile } from '@contract/common';
import { CoreCourseRowFiles } from '@core/course/content/row-files.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import type { CoreCourseModuleDisplayData } from '@core/course/module.records';
import { foundWhenShown } from '@core/services/found-when-shown';
import { AddonModUrlProvider } from './url.service';

export class AddonModUrlModuleHandler extends CoreCourseModuleHandlerBase {
  private readonly rowFiles = inject(CoreCourseRowFiles);
  private readonly urls = inject(AddonModUrlProvider);

  constructor() {
    super('AddonModUrl', 'url', () => import('./index/index').then((m) => m.AddonModUrlIndexComponent));
  }

  /** The row opens the address by itself, once that is known. */
  override getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData {
    const files = foundWhenShown<readonly SiteFile[]>([], () => this.rowFiles.find(module, courseId));
    const address = computed(() => files().at(0)?.fileurl);
    return {
      ...super.getData(module, courseId, sectionId),
      showDownloadButton: false,
      buttons: [
        {
          icon: 'link',
          label: 'core.openinbrowser',
          hidden: computed(() => !address()),
          action: (_event, _navCtrl, opened) => this.urls.open(address()!, opened, courseId),
        },
      ],
    };
  }
}
