/*
 * Describes the two tables that keep discussions and answers on the device, one row for each, with
 * the choices made in the form as JSON.
 */
import type { CoreTableSchema } from '@core/services/database';

/**
 * The time is part of the key, so a user can have several discussions in one forum.
 */
export const DISCUSSIONS_TABLE: CoreTableSchema = {
  name: 'addon_mod_forum_offline_discussions',
  columns: [
    { name: 'forumid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'cmid', type: 'INTEGER' },
    { name: 'subject', type: 'TEXT' },
    { name: 'message', type: 'TEXT' },
    { name: 'options', type: 'JSON' },
    { name: 'groupid', type: 'INTEGER' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
  primaryKeys: ['forumid', 'userid', 'timecreated'],
};

/**
 * Without the time in the key, a user has at most one answer for each post.
 */
export const REPLIES_TABLE: CoreTableSchema = {
  name: 'addon_mod_forum_offline_replies',
  columns: [
    { name: 'postid', type: 'INTEGER' },
    { name: 'discussionid', type: 'INTEGER' },
    { name: 'forumid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'subject', type: 'TEXT' },
    { name: 'message', type: 'TEXT' },
    { name: 'options', type: 'JSON' },
    { name: 'userid', type: 'INTEGER' },
    { name: 'timecreated', type: 'INTEGER' },
  ],
  primaryKeys: ['postid', 'userid'],
};
