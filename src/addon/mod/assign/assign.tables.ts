/*
 * Describes two tables on the device: one for work that a user has written, one for grades and
 * feedback. Both are plain data for the database service.
 */
import type { CoreTableSchema } from '@core/services/database';

/**
 * The key allows one row for each user in an assignment, so a later save has to replace the
 * earlier row and cannot stand beside it.
 */
export const SUBMISSIONS_TABLE: CoreTableSchema = {
  name: 'addon_mod_assign_submissions',
  columns: [
    { name: 'assignid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'cmid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'plugindata', type: 'JSON' },
    { name: 'onlinetimemodified', type: 'INTEGER' },
    { name: 'submitted', type: 'BOOLEAN' },
    { name: 'submissionstatement', type: 'BOOLEAN' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['assignid', 'userid'],
};

/**
 * Has the same key as the table above, but in a table of its own, so a submission and a grade for
 * the same user do not collide.
 */
export const SUBMISSIONS_GRADES_TABLE: CoreTableSchema = {
  name: 'addon_mod_assign_submissions_grading',
  columns: [
    { name: 'assignid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'page', type: 'JSON' },
    { name: 'summary', type: 'TEXT' },
    { name: 'grade', type: 'INTEGER' },
    { name: 'addattempt', type: 'BOOLEAN' },
    { name: 'applytoall', type: 'BOOLEAN' },
    { name: 'team', type: 'INTEGER' },
    { name: 'outcomes', type: 'JSON' },
    { name: 'plugindata', type: 'JSON' },
    { name: 'known', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['assignid', 'userid'],
};
