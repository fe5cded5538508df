/*
 * Defines two tables for question data. Slots have a row each in the first, and their answers are
 * separate name and value rows in the second. Rows of both belong together by component and
 * attemptid.
 */
import type { CoreTableSchema } from '@core/services/database';

/** Questions that were answered on this device. */
export const QUESTIONS_TABLE: CoreTableSchema = {
  name: 'questions',
  columns: [
    { name: 'component', type: 'TEXT' },
    { name: 'componentid', type: 'INTEGER' },
    { name: 'attemptid', type: 'INTEGER' },
    { name: 'slot', type: 'INTEGER' },
    { name: 'state', type: 'TEXT' },
    { name: 'waits', type: 'INTEGER' },
    { name: 'words', type: 'TEXT' },
    { name: 'checkname', type: 'TEXT' },
    { name: 'checkvalue', type: 'TEXT' },
  ],
  primaryKeys: ['component', 'attemptid', 'slot'],
};

/**
 * The key holds the name but not the slot, so within an attempt two slots cannot both keep an
 * answer under one name.
 */
export const QUESTION_ANSWERS_TABLE: CoreTableSchema = {
  name: 'question_answers',
  columns: [
    { name: 'component', type: 'TEXT' },
    { name: 'componentid', type: 'INTEGER' },
    { name: 'attemptid', type: 'INTEGER' },
    { name: 'slot', type: 'INTEGER' },
    { name: 'name', type: 'TEXT' },
    { name: 'value', type: 'TEXT' },
  ],
  primaryKeys: ['component', 'attemptid', 'name'],
};
