import { Injectable, inject } from '@angular/core';
import type { UrlActivity } from '@contract/url';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import type { CoreSite } from '@core/sites/site';

/** The link activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModUrlProvider extends CoreCourseContentProvider<UrlActivity> {
  static readonly COMPONENT = 'AddonModUrl';

  private readonly links = inject(CoreLinkOpener);

  constructor() {
    super(AddonModUrlProvider.COMPONENT, 'mod_url_get_urls_by_courses');
  }

  /** Opens the address beside the app, which is what counts as a view. */
  async open(address: string, module: CoreCourseModuleRecord, courseId: number): Promise<void> {
    if (await this.links.open(address, { autoLogin: true })) {
      void this.logOpened(module, courseId);
    }
  }

  protected sendView(site: CoreSite, urlid: number): Promise<unknown> {
    return site.write('mod_url_log_view', { urlid });
  }
}
