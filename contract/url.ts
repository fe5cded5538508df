import type { Activity, Done } from './common';

export interface UrlActivity extends Activity {
  externalurl: string;
}

export interface UrlFunctions {
  mod_url_get_urls_by_courses: { args: { courseids: number[] }; answer: { urls: UrlActivity[] } };
  mod_url_log_view: { args: { urlid: number }; answer: Done };
}
