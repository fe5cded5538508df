import type { CoreTableSchema } from '@core/services/database';

/** Attempts of which the site lacks something. */
export const ATTEMPTS_TABLE: CoreTableSchema = {
  name: 'addon_mod_scorm_offline_attempts',
  columns: [
    { name: 'scormid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'attempt', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'isnew', type: 'BOOLEAN' },
    { name: 'snapshot', type: 'JSON' },
    { name: 'known', type: 'JSON' },
    { name: 'timecreated', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['scormid', 'userid', 'attempt'],
};

/** The values that packages have saved in them. */
export const TRACKS_TABLE: CoreTableSchema = {
  name: 'addon_mod_scorm_offline_scos_tracks',
  columns: [
    { name: 'scormid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'attempt', type: 'INTEGER' },
    { name: 'scoid', type: 'INTEGER' },
    { name: 'element', type: 'TEXT' },
    { name: 'value', type: 'JSON' },
    { name: 'synced', type: 'BOOLEAN' },
    // Those that the site may have by now: answers get lost.
    { name: 'sent', type: 'JSON' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['scormid', 'userid', 'attempt', 'scoid', 'element'],
};
