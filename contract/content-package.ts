import type { Activity, Done } from './common';

export interface ContentPackage extends Activity {
  items: { href?: string; title: string; level: number }[];
}

export interface ContentPackageFunctions {
  mod_imscp_get_packages_by_courses: { args: { courseids: number[] }; answer: { packages: ContentPackage[] } };
  mod_imscp_log_view: { args: { packageid: number }; answer: Done };
}
