import type { CoreCourseModuleHandler } from './course/module.records';
import type { CoreTableSchema } from './services/database';
import type { CoreHandlersLoaders, CoreRowLoaders, CoreSitePluginLoaders } from './services/feature-handlers.service';
import type { CoreSitePluginRegister } from './siteplugins/siteplugins.records';
import type { CoreUnsentWorkTable } from './sync/unsent-work.service';
import type { CorePageLoader, CorePageReadingLoader } from './navigation/page-registry';

/**
 * What a feature brings to the app. It holds records and `import()` functions only, so that it costs nothing at start. The
 * record itself `satisfies` this type: with the type as its own, the compiler would forget what its pages take.
 */
export interface CoreFeature {
  readonly pages?: Readonly<Record<string, CorePageLoader>>;
  /**
   * What pages read first, by the name of the page: it begins with the tap, while the page is loaded and made. The page
   * takes it with `takeReading` of `CorePage`.
   */
  readonly readings?: Readonly<Record<string, CorePageReadingLoader>>;
  /** Tables that the database of every site holds. */
  readonly siteTables?: readonly CoreTableSchema[];
  /** What the user does without a network. Its tables, its sending, the question at log-out and the upgrade follow. */
  readonly unsentWork?: readonly CoreUnsentWorkTable[];
  /** Registers what the first page needs, such as entries of the main menu. Runs at start, with `inject` at hand. */
  readonly register?: () => void;
  /**
   * Registers everything else, by who asks for it. The handler of an activity's row stands under its type, such as
   * "row_page", and loads with a course that shows one. Its links and downloads stand under "mod_page", so that the
   * course need not wait for them. The rest stands under the name of its delegate.
   * How plug-ins of a site join a delegate stands under "plugin_" and its name.
   */
  readonly handlers?: CoreHandlersLoaders &
    CoreRowLoaders<CoreCourseModuleHandler> &
    CoreSitePluginLoaders<CoreSitePluginRegister>;
}
