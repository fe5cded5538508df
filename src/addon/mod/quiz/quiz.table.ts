import type { CoreTableSchema } from '@core/services/database';

export const ATTEMPTS_TABLE: CoreTableSchema = {
  name: 'addon_mod_quiz_attempts',
  columns: [
    { name: 'id', type: 'INTEGER' },
    { name: 'attempt', type: 'INTEGER' },
    { name: 'quizid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'currentpage', type: 'INTEGER' },
    { name: 'finished', type: 'BOOLEAN' },
    { name: 'timeup', type: 'BOOLEAN' },
    { name: 'preflight', type: 'TEXT' },
    { name: 'timecreated', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['id'],
};

/** Answers that the site did not take. */
export const REFUSED_TABLE: CoreTableSchema = {
  name: 'addon_mod_quiz_refused',
  columns: [
    { name: 'attemptid', type: 'INTEGER' },
    { name: 'slot', type: 'INTEGER' },
    { name: 'shown', type: 'TEXT' },
    { name: 'quizid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'preflight', type: 'TEXT' },
    { name: 'answers', type: 'JSON' },
    { name: 'checkname', type: 'TEXT' },
    { name: 'checkvalue', type: 'TEXT' },
    { name: 'words', type: 'TEXT' },
  ],
  primaryKeys: ['attemptid', 'slot', 'shown'],
};

/** Of each attempt the call that the site has not answered yet. */
export const CALLS_TABLE: CoreTableSchema = {
  name: 'addon_mod_quiz_calls',
  columns: [
    { name: 'attemptid', type: 'INTEGER', primaryKey: true },
    { name: 'callid', type: 'TEXT' },
    { name: 'content', type: 'JSON' },
  ],
};

/** What the rules of a quiz were told last, encrypted: there may be a password in it. */
export const PREFLIGHT_TABLE: CoreTableSchema = {
  name: 'addon_mod_quiz_preflight',
  columns: [
    { name: 'quizid', type: 'INTEGER', primaryKey: true },
    { name: 'preflight', type: 'TEXT' },
  ],
};
