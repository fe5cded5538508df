/*
 * Reads external tools and starts them in a window of their own. `open` is the way in: it hands
 * `Windows` a promise from `prepareLaunch`, which finds the tool's record, gets fresh launch data,
 * checks the address and returns the form to post. A failure at any of these steps ends in the one
 * `catch` of `open`.
 */
import { Injectable, inject } from '@angular/core';
import type { ExternalTool, ExternalToolLaunch } from '@contract/external-tool';
import { CoreCourseContentProvider } from '@core/course/content/content-provider';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreAppProvider } from '@core/services/app.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import type { CoreSite } from '@core/sites/site';
import { type PostedForm, Windows } from '@platform/windows';

/** External tools: the site says how they are opened, and they run beside the app. */
@Injectable({ providedIn: 'root' })
export class AddonModLtiProvider extends CoreCourseContentProvider<ExternalTool> {
  static readonly COMPONENT = 'AddonModLti';

  private readonly app = inject(CoreAppProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly windows = inject(Windows);

  constructor() {
    super(AddonModLtiProvider.COMPONENT, 'mod_lti_get_tools_by_courses');
  }

  /** Opens the tool, and shows the user when that fails. The window comes with the tap, or the browser would block it. */
  async open(module: CoreCourseModuleRecord, courseId: number): Promise<void> {
    const loading = this.domUtils.showModalLoading();
    try {
      // Tested before a window is asked for. Throwing inside the `try` sends this case through the
      // same error message and the same `finally` as the others.
      if (!this.app.isOnline()) {
        throw new CoreError('unreachable', this.lang.instant('core.networkerrormsg'));
      }
      // The promise goes in unresolved. Awaiting `prepareLaunch` first would put its requests to
      // the site between the tap and the window.
      await this.windows.post(this.prepareLaunch(module, courseId));
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_lti.errorgetlti', true);
    } finally {
      loading.dismiss();
    }
  }

  /** Anew each time: the tool takes it once, and only for a while. */
  async getLtiLaunchData(toolid: number): Promise<ExternalToolLaunch> {
    const site = await this.sites.getSite();
    return site.write('mod_lti_get_launch_data', { toolid });
  }

  protected sendView(site: CoreSite, toolid: number): Promise<unknown> {
    return site.write('mod_lti_log_view', { toolid });
  }

  private async prepareLaunch(module: CoreCourseModuleRecord, courseId: number): Promise<PostedForm> {
    // `module.id` belongs to the course module, whereas the launch data is asked for by the tool's
    // own id, so the record has to be found first.
    const { id } = await this.getRecord(courseId, module.id);
    const { endpoint, parameters } = await this.getLtiLaunchData(id);
    // Stands before the logging, so an address that is refused does not count as a view. A
    // `javascript:` address or a relative one such as `start.php` stops here.
    if (!this.urlUtils.isHttpURL(endpoint)) {
      throw new CoreError('local', this.lang.instant('addon.mod_lti.errorinvalidlaunchurl'));
    }
    // Not awaited: the tool should not open later because the view is still being recorded.
    void this.logOpened(module, courseId);
    return { address: endpoint, fields: parameters };
  }
}
