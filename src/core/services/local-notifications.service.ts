/** Notifications that the device itself shows at their time. */
export abstract class CoreLocalNotificationsProvider {
  /** Whether this device can show any. */
  abstract isAvailable(): boolean;

  /** What was stored under the old name of a component belongs to the new one. */
  abstract updateComponentName(oldName: string, newName: string): Promise<void>;
}
