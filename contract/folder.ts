import type { Activity, Done } from './common';

/** The files of a folder are the `contents` of its module. */
export interface FolderFunctions {
  mod_folder_get_folders_by_courses: { args: { courseids: number[] }; answer: { folders: Activity[] } };
  mod_folder_log_view: { args: { folderid: number }; answer: Done };
}
