import { inject } from '@angular/core';
import { CoreCronDelegate } from './cron-delegate.service';
import { CoreUnsentWork } from './unsent-work.service';

const INTERVAL = 300_000;

/** Starts the periodic work, whose first task sends what waits on this device. */
export function sendUnsentWork(): void {
  const unsentWork = inject(CoreUnsentWork);
  inject(CoreCronDelegate).register({
    name: 'CoreUnsentWork',
    isUrgent: true,
    getInterval: () => INTERVAL,
    execute: (siteId) => unsentWork.send(siteId!),
  });
}
