import { inject } from '@angular/core';
import { CoreUpdateManagerProvider } from '@core/update/update-manager.service';
import { AddonMessagesProvider } from './messages.service';

export function registerMessagesUpgrade(): void {
  inject(CoreUpdateManagerProvider).registerLocalNotifComponentMigration(
    'qvaMessagesPushSimulation',
    AddonMessagesProvider.PUSH_SIMULATION_COMPONENT,
  );
}
