/*
 * Gives the shared content provider what is particular to imscp: its component name, the call that
 * gets packages by course and the call that logs a view. The plugin counts as enabled when the
 * base says so and the record is available too.
 */
import { Injectable } from '@angular/core';
import type { ContentPackage } from '@contract/content-package';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import type { CoreSite } from '@core/sites/site';

/** Content packages on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModImscpProvider extends CoreCourseContentProvider<ContentPackage> {
  static readonly COMPONENT = 'AddonModImscp';

  constructor() {
    super(AddonModImscpProvider.COMPONENT, 'mod_imscp_get_packages_by_courses');
  }

  /** Only the record of a package knows its pages. */
  override isPluginEnabled(): boolean {
    return super.isPluginEnabled() && this.isRecordAvailable();
  }

  protected sendView(site: CoreSite, packageid: number): Promise<unknown> {
    return site.write('mod_imscp_log_view', { packageid });
  }
}
