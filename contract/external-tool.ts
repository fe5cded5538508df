/*
 * Types the list of tools and, as a separate call for one tool, the address and fields needed to
 * open it.
 */
import type { Activity, Done } from './common';

export interface ExternalTool extends Activity {
  secureicon?: string;
  icon?: string;
}

/** What a form posts to open the tool. */
export interface ExternalToolLaunch {
  endpoint: string;
  /**
   * A list, unlike a record, keeps the order and can hold the same name twice.
   */
  parameters: { name: string; value: string }[];
}

export interface ExternalToolFunctions {
  mod_lti_get_tools_by_courses: { args: { courseids: number[] }; answer: { tools: ExternalTool[] } };
  mod_lti_get_launch_data: { args: { toolid: number }; answer: ExternalToolLaunch };
  mod_lti_log_view: { args: { toolid: number }; answer: Done };
}
