/*
 * Describes how three older lesson tables turn into the current ones, and hands that list to the
 * update manager. Fields are renamed, dropped or given a type; the password is marked as a secret.
 */
import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import type { CoreTableMigration } from '@core/update/update.records';
import { PAGE_ATTEMPTS_TABLE, PASSWORD_TABLE, RETAKES_FINISHED_TABLE } from './lesson.tables';

/**
 * Fields that only join others, as lessonAndPage holds [5, 7] for lesson 5 and page 7. The new
 * table has no such columns.
 */
const COMBINED_KEYS = ['lessonAndPage', 'lessonAndRetake', 'lessonAndRetakeAndType', 'lessonAndRetakeAndPage'];

export const LESSON_MIGRATIONS: readonly CoreTableMigration[] = [
  {
    name: 'qva_mod_lesson_password',
    newName: PASSWORD_TABLE.name,
    fields: [{ name: 'id', newName: 'lessonid' }],
    secrets: ['password'],
  },
  {
    name: 'qva_mod_lesson_page_attempts',
    newName: PAGE_ATTEMPTS_TABLE.name,
    fields: [
      ...COMBINED_KEYS.map((name) => ({ name, delete: true })),
      { name: 'data', type: 'object' },
      { name: 'correct', type: 'boolean' },
      { name: 'userAnswer', type: 'object' },
    ],
  },
  { name: 'qva_mod_lesson_retakes_finished_sync', newName: RETAKES_FINISHED_TABLE.name },
];

/**
 * Has to run in an injection context, because it calls inject.
 */
export function registerLessonUpgrade(): void {
  inject(CoreUpdateManagerProvider).registerSiteTablesMigration(LESSON_MIGRATIONS);
}
