import type { Activity, Done } from './common';

export interface Resource extends Activity {
  /** 0: automatic, 1: embedded. */
  display: number;
}

export interface ResourceFunctions {
  mod_resource_get_resources_by_courses: { args: { courseids: number[] }; answer: { resources: Resource[] } };
  mod_resource_log_view: { args: { resourceid: number }; answer: Done };
}
