import type { CoreTableSchema } from '@core/services/database';

export const SUBMISSIONS_TABLE: CoreTableSchema = {
  name: 'addon_mod_workshop_submissions',
  columns: [
    { name: 'workshopid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'cmid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'title', type: 'TEXT' },
    { name: 'content', type: 'TEXT' },
    { name: 'attachments', type: 'JSON' },
    { name: 'onlinefiles', type: 'JSON' },
    { name: 'deleting', type: 'BOOLEAN' },
    { name: 'known', type: 'INTEGER' },
    { name: 'timemodified', type: 'INTEGER' },
  ],
  primaryKeys: ['workshopid'],
};

export const ASSESSMENTS_TABLE: CoreTableSchema = {
  name: 'addon_mod_workshop_assessments',
  columns: [
    { name: 'assessmentid', type: 'INTEGER' },
    { name: 'workshopid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'about', type: 'TEXT' },
    { name: 'page', type: 'JSON' },
    { name: 'answers', type: 'JSON' },
    { name: 'summary', type: 'TEXT' },
    { name: 'data', type: 'JSON' },
    { name: 'feedbackauthor', type: 'TEXT' },
    { name: 'attachments', type: 'JSON' },
    { name: 'weight', type: 'INTEGER' },
    { name: 'known', type: 'INTEGER' },
  ],
  primaryKeys: ['assessmentid'],
};

export const EVALUATIONS_TABLE: CoreTableSchema = {
  name: 'addon_mod_workshop_evaluations',
  columns: [
    { name: 'kind', type: 'TEXT' },
    { name: 'itemid', type: 'INTEGER' },
    { name: 'about', type: 'TEXT' },
    { name: 'workshopid', type: 'INTEGER' },
    { name: 'courseid', type: 'INTEGER' },
    { name: 'cmid', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'text', type: 'TEXT' },
    { name: 'grade', type: 'TEXT' },
    { name: 'published', type: 'BOOLEAN' },
    { name: 'weight', type: 'INTEGER' },
    { name: 'known', type: 'INTEGER' },
  ],
  primaryKeys: ['kind', 'itemid'],
};
