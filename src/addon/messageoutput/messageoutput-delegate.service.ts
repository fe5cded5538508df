import { Injectable } from '@angular/core';
import type { NotificationPreferences } from '@contract/notifications';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { CoreDelegateBase, type CoreDelegateHandler } from '@core/sites/delegate-base';

type Processor = NotificationPreferences['processors'][number];

/** How the settings of a processor show in the menu of the notification preferences. */
export interface AddonMessageOutputDisplayData {
  /** Text or translation key. */
  readonly label: string;
  readonly icon: string;
  /** Higher ones come first. */
  readonly priority: number;
  /** Navigation name. */
  readonly page: CorePageName;
  readonly pageParams?: CorePageParams;
}

/** Knows the settings of one processor: one way in which a site sends notifications. */
export interface AddonMessageOutputHandler extends CoreDelegateHandler {
  readonly processorName: string;
  getDisplayData(processor: Processor): AddonMessageOutputDisplayData;
}

/** The processors whose settings the app can show. Handlers are asked for by the name of their processor. */
@Injectable({ providedIn: 'root' })
export class AddonMessageOutputDelegate extends CoreDelegateBase<AddonMessageOutputHandler> {
  constructor() {
    super('AddonMessageOutputDelegate');
  }

  override hasHandler(processorName: string, enabledOnly = false): boolean {
    return this.find(processorName, enabledOnly) !== undefined;
  }

  /** For processors that `hasHandler` knows. */
  getDisplayData(processor: Processor): AddonMessageOutputDisplayData {
    return this.find(processor.name, true)!.getDisplayData(processor);
  }

  private find(processorName: string, enabledOnly: boolean): AddonMessageOutputHandler | undefined {
    const handlers = enabledOnly ? this.enabledHandlers() : this.handlers;
    return [...handlers.values()].find((handler) => handler.processorName === processorName);
  }
}
