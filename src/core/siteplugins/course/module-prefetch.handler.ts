/*
 * Downloads an activity of a plug-in by calling in advance the functions that its screens use. The
 * constructor turns the entry into a list of functions with their arguments; `findFiles` calls
 * each of them for the module and gathers the files that their templates mention, along with those
 * of the description and the module. The answers are not stored here: that is left to the plug-ins
 * service, through which they are read.
 */
import { inject } from '@angular/core';
import type { SitePluginContent } from '@contract/plugins';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModulePrefetchBase } from '@core/course/prefetch-base';
import type { CoreDownloadableFile } from '@core/services/files.records';
import { settleAll } from '@core/services/settle-all';
import type { CoreSitePluginHandlerEntry } from '../siteplugins.records';
import { CoreSitePluginsProvider } from '../siteplugins.service';
import { activityArgs } from './activity-args';

/** Asks for all that the screens of the activity will ask for: its main method and its offline functions. */
export class CoreSitePluginsModulePrefetchHandler extends CoreCourseModulePrefetchBase {
  readonly modName: string;
  readonly component: string;
  /** Only the plug-in knows which of its changes matter. */
  readonly updatesNames = /.*/;

  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly functions: readonly (readonly [method: string, args: object])[];

  constructor(
    readonly name: string,
    { plugin, handlerSchema: { method, offlinefunctions = {} } }: CoreSitePluginHandlerEntry,
  ) {
    super();
    this.component = plugin.component;
    // Turns 'mod_toolguide' into 'toolguide'; a component without the prefix stays as it is.
    this.modName = plugin.component.replace('mod_', '');
    // The main method comes first, without arguments of its own. An offline function of the same
    // name replaces those arguments but adds no second call: method 'view' with offline functions
    // { view: { page: 1 }, notes: {} } gives ['view', { page: 1 }] and ['notes', {}]. An entry
    // without a method leaves just the offline functions.
    this.functions = Object.entries({
      ...(method && { [method]: {} }),
      ...(offlinefunctions as Record<string, object>),
    });
  }

  async invalidateContent(moduleId: number, _courseId: number, siteId?: string): Promise<void> {
    // Answers of the plug-in and the record of the module are kept by different services, so both
    // have to be dropped for the next download to start from fresh data.
    await settleAll([
      this.plugins.invalidateContent(this.component, moduleId, siteId),
      this.courseProvider.invalidateModule(moduleId, siteId),
    ]);
  }

  /** Its module has the description. */
  protected async readActivity(): Promise<undefined> {
    return undefined;
  }

  protected override async findFiles(
    module: CoreCourseModuleRecord,
    courseId: number,
    single: boolean,
    siteId: string,
  ): Promise<CoreDownloadableFile[]> {
    // None of the three needs another's result, so they run side by side. If one fails, the whole
    // call fails, and an activity that lacks an answer is not passed off as complete.
    const [described, { contents = [] }, answers] = await Promise.all([
      super.findFiles(module, courseId, single, siteId),
      this.courseProvider.getModule(module.id, undefined, false, siteId),
      this.readAnswers(module, courseId, siteId),
    ]);
    const html = answers.flatMap(({ templates }) => templates.map((template) => template.html)).join('');
    return [...described, ...contents, ...this.domUtils.extractDownloadableFilesFromHtmlAsFakeFileObjects(html)];
  }

  private readAnswers(module: CoreCourseModuleRecord, courseId: number, siteId: string): Promise<SitePluginContent[]> {
    const args = activityArgs(module, courseId);
    // Arguments that the entry gives for a function win over those of the activity with the same
    // name.
    return Promise.all(
      this.functions.map(([method, own]) =>
        this.plugins.getContent(this.component, method, { ...args, ...own }, siteId),
      ),
    );
  }
}
