import type { CoreTableSchema } from '@core/services/database';

/** Retakes in which something waits for the site. */
export const RETAKES_TABLE: CoreTableSchema = {
  name: 'addon_mod_lesson_retakes',
  columns: [
    { name: 'lessonid', type: 'INTEGER' },
    { name: 'retake', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'finished', type: 'BOOLEAN' },
    { name: 'outoftime', type: 'BOOLEAN' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['lessonid', 'retake'],
};

/** What was answered on this device in the retakes that run, in that order. What the site has stays until their end. */
export const PAGE_ATTEMPTS_TABLE: CoreTableSchema = {
  name: 'addon_mod_lesson_page_attempts',
  columns: [
    { name: 'id', type: 'INTEGER', primaryKey: true },
    { name: 'lessonid', type: 'INTEGER' },
    { name: 'retake', type: 'INTEGER' },
    { name: 'pageid', type: 'INTEGER' },
    { name: 'type', type: 'TEXT' },
    { name: 'data', type: 'JSON' },
    { name: 'userAnswer', type: 'JSON' },
    { name: 'correct', type: 'BOOLEAN' },
    { name: 'score', type: 'INTEGER' },
    { name: 'newpageid', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
    { name: 'callid', type: 'TEXT' },
    { name: 'sent', type: 'BOOLEAN' },
    { name: 'outcome', type: 'JSON' },
  ],
};

/** Passwords that the site took, encrypted. */
export const PASSWORD_TABLE: CoreTableSchema = {
  name: 'addon_mod_lesson_password',
  columns: [
    { name: 'lessonid', type: 'INTEGER', primaryKey: true },
    { name: 'password', type: 'TEXT' },
  ],
};

/** Retakes that ended when they were sent, so that their user has not seen the end. */
export const RETAKES_FINISHED_TABLE: CoreTableSchema = {
  name: 'addon_mod_lesson_retakes_finished_sync',
  columns: [
    { name: 'lessonid', type: 'INTEGER', primaryKey: true },
    { name: 'retake', type: 'INTEGER' },
    { name: 'pageid', type: 'INTEGER' },
    { name: 'timefinished', type: 'INTEGER' },
    { name: 'eolData', type: 'JSON' },
  ],
};
