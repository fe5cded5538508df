import type { CoreFeature } from '@core/feature';
import { NOTES_TABLE } from './notes.table';

export const notesFeature = {
  pages: {
    AddonNotesAddPage: () => import('./add/add.page').then((m) => m.AddonNotesAddPage),
  },
  unsentWork: [
    {
      table: NOTES_TABLE,
      legacyName: 'qva_notes_offline_notes',
      sync: () => import('./notes-sync.service').then((m) => m.AddonNotesSyncProvider),
    },
  ],
  handlers: {
    CoreCourseOptionsDelegate: () => import('./notes.handlers').then((m) => m.registerNotesCourseOptions),
    CoreUserDelegate: () => import('./notes.handlers').then((m) => m.registerNotesProfileHandlers),
  },
} satisfies CoreFeature;
