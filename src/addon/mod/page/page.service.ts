import { Injectable } from '@angular/core';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import type { CoreSite } from '@core/sites/site';

/** The page activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModPageProvider extends CoreCourseContentProvider {
  static readonly COMPONENT = 'AddonModPage';

  constructor() {
    super(AddonModPageProvider.COMPONENT, 'mod_page_get_pages_by_courses');
  }

  protected sendView(site: CoreSite, pageid: number): Promise<unknown> {
    return site.write('mod_page_log_view', { pageid });
  }
}
