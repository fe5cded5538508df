import type { SitePlugin, SitePluginContent } from '@contract/plugins';
import type { UserCall } from '../../functions/define';
import type { School } from '../../seed/courses';

/** A plug-in that the school has. Its templates and scripts are texts: the app gets them as they stand here. */
export interface PluginPlan extends SitePlugin {
  /** Pictures and style sheets by name. Where a handler names one as icon or styles, the app gets its address. */
  readonly files?: Readonly<Record<string, string>>;
  /** What its functions answer. They check rights themselves, by `openModule` and `enterCourse`. */
  readonly methods: Readonly<
    Record<string, (call: UserCall, args: Readonly<Record<string, unknown>>) => Partial<SitePluginContent>>
  >;
  /** False for those that only tests install. */
  readonly installed?: boolean;
  /** Adds its activities to the courses. */
  readonly seed?: (school: School) => void;
}
