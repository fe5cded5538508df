import type { NotificationComponent, NotificationPreferences } from '@contract/notifications';

type Notification = NotificationComponent['notifications'][number];

export interface CoreProcessorNotification extends Notification {
  /** The very record of `processors` that belongs to the processor asked for. */
  currentProcessor: Notification['processors'][number];
}

export interface CoreProcessorComponent extends NotificationComponent {
  notifications: CoreProcessorNotification[];
}

/** Sorts notification preferences by processor: the ways in which a site sends notifications. */
export abstract class CoreSettingsHelperProvider {
  /** The processor of that name, else the first one; nothing only for an empty list. */
  abstract getProcessor(
    processors: NotificationPreferences['processors'] | undefined,
    name: string,
  ): NotificationPreferences['processors'][number] | undefined;

  /** Only the components and notifications that the processor serves. */
  abstract getProcessorComponents(
    processorName: string,
    components: readonly NotificationComponent[],
  ): CoreProcessorComponent[];
}
