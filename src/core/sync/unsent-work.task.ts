import { inject } from '@angular/core';
import { CoreCronDelegate } from './cron-delegate.service';
import { CoreUnsentWork } from './unsent-work.service';

const INTERVAL = 300_000;

/** What waits on this device is sent at every start, and as soon as the site is reached. */
export function sendUnsentWork(): void {
  const unsentWork = inject(CoreUnsentWork);
  inject(CoreCronDelegate).register({
    name: 'CoreUnsentWork',
    isUrgent: true,
    getInterval: () => INTERVAL,
    execute: (siteId) => unsentWork.send(siteId!),
  });
}
