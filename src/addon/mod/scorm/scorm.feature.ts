import type { CoreFeature } from '@core/feature';
import { ATTEMPTS_TABLE, TRACKS_TABLE } from './scorm.tables';

export const scormFeature = {
  pages: {
    AddonModScormIndexPage: () => import('./index/index.page').then((m) => m.AddonModScormIndexPage),
    AddonModScormPlayerPage: () => import('./player/player.page').then((m) => m.AddonModScormPlayerPage),
  },
  siteTables: [TRACKS_TABLE],
  unsentWork: [
    {
      table: ATTEMPTS_TABLE,
      legacyName: 'mod_scorm_offline_attempts',
      sync: () => import('./scorm-sync.service').then((m) => m.AddonModScormSyncProvider),
    },
  ],
  handlers: {
    row_scorm: () => import('./scorm-module.handler').then((m) => m.AddonModScormModuleHandler),
    mod_scorm: () => import('./scorm.handlers').then((m) => m.registerScormHandlers),
    CoreUpdateManagerProvider: () => import('./scorm.upgrade').then((m) => m.registerScormUpgrade),
  },
} satisfies CoreFeature;
