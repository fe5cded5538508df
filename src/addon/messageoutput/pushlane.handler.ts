import { inject } from '@angular/core';
import { AddonMessageOutputDelegate } from './messageoutput-delegate.service';
import { AddonMessageOutputPushlaneProvider } from './pushlane.service';

/** The devices of the user are the settings of the processor that sends to them. */
export function registerPushlane(): void {
  const pushlane = inject(AddonMessageOutputPushlaneProvider);
  inject(AddonMessageOutputDelegate).registerHandler({
    name: 'AddonMessageOutputPushlane',
    processorName: 'pushlane',
    isEnabled: () => pushlane.isEnabled(),
    getDisplayData: () => ({
      label: 'addon.messageoutput_pushlane.processorsettingsdesc',
      icon: 'phone-portrait',
      priority: 600,
      page: 'AddonMessageOutputPushlaneDevicesPage',
    }),
  });
}
