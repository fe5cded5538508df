/*
 * Sets up the common provider of course content for folders, with the function that reads them by
 * course and the one that logs a view.
 */
import { Injectable } from '@angular/core';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import type { CoreSite } from '@core/sites/site';

/** The folder activity on the site. */
@Injectable({ providedIn: 'root' })
export class AddonModFolderProvider extends CoreCourseContentProvider {
  static readonly COMPONENT = 'AddonModFolder';

  constructor() {
    super(AddonModFolderProvider.COMPONENT, 'mod_folder_get_folders_by_courses');
  }

  /**
   * Takes the id of the folder instance, under the parameter name `folderid`.
   */
  protected sendView(site: CoreSite, folderid: number): Promise<unknown> {
    return site.write('mod_folder_log_view', { folderid });
  }
}
