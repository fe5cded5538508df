/*
 * Types content packages whose items form one flat list with a `level` each; `href` may be
 * missing, so check it before linking.
 */
import type { Activity, Done, PlainText } from './common';

export interface ContentPackage extends Activity {
  items: { href?: string; title: PlainText; level: number }[];
}

export interface ContentPackageFunctions {
  mod_imscp_get_packages_by_courses: { args: { courseids: number[] }; answer: { packages: ContentPackage[] } };
  mod_imscp_log_view: { args: { packageid: number }; answer: Done };
}
