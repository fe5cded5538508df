import { inject } from '@angular/core';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreCronDelegate } from './cron-delegate.service';
import { CoreStoredDrafts } from './stored-drafts.service';
import { CoreUnsentWork } from './unsent-work.service';

const INTERVAL = 300_000;
const DAY = 24 * 60 * 60 * 1000;

/** What waits on this device is sent at every start, and as soon as the site is reached. */
export function sendUnsentWork(): void {
  const unsentWork = inject(CoreUnsentWork);
  const chosen = inject(CoreChosenFiles);
  const cron = inject(CoreCronDelegate);
  const drafts = inject(CoreStoredDrafts);
  cron.register({
    name: 'CoreUnsentWork',
    isUrgent: true,
    getInterval: () => INTERVAL,
    execute: (siteId) => unsentWork.send(siteId!),
  });
  cron.register({
    name: 'CoreUnsentFiles',
    isSync: () => false,
    getInterval: () => DAY,
    execute: async (siteId) => {
      // What a page kept as it ended may have no room beside the others yet.
      const typed = JSON.stringify(await drafts.getAll(siteId!));
      await chosen.deleteLeftovers(siteId!, typed + (await unsentWork.readAll(siteId!)));
    },
  });
}
