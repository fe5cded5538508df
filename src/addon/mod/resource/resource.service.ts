import { Injectable } from '@angular/core';
import type { Resource } from '@contract/resource';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import type { CoreSite } from '@core/sites/site';

/** The file activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModResourceProvider extends CoreCourseContentProvider<Resource> {
  static readonly COMPONENT = 'AddonModResource';

  constructor() {
    super(AddonModResourceProvider.COMPONENT, 'mod_resource_get_resources_by_courses');
  }

  protected sendView(site: CoreSite, resourceid: number): Promise<unknown> {
    return site.write('mod_resource_log_view', { resourceid });
  }
}
