/*
 * Registers the renaming of the column componentId to componentid, the spelling the schemas use,
 * for both question tables.
 */
import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';

/**
 * Needs an injection context, because it calls inject.
 */
export function registerQuestionUpgrade(): void {
  inject(CoreUpdateManagerProvider).registerSiteTablesMigration(
    ['questions', 'question_answers'].map((name) => ({
      name,
      fields: [{ name: 'componentId', newName: 'componentid' }],
    })),
  );
}
