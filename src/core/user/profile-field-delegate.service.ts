import { Injectable } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type {
  CoreUserProfileFieldData,
  CoreUserProfileFieldHandler,
  CoreUserProfileFieldRecord,
} from './profile-field.records';

/** The types of the profile fields that a site adds. */
@Injectable({ providedIn: 'root' })
export class CoreUserProfileFieldDelegate extends CoreDelegateBase<CoreUserProfileFieldHandler> {
  constructor() {
    super('CoreUserProfileFieldDelegate');
    // The page that shows a field may be the first one.
    void this.whenLoaded();
  }

  /** Nothing for a type that no enabled handler serves. */
  getComponent(field: CoreUserProfileFieldRecord): CoreComponentLoader | undefined {
    return this.findHandler(field)?.getComponent();
  }

  /** One record for each field that yields a value, in the order of the fields. */
  async getDataForFields(
    fields: readonly CoreUserProfileFieldRecord[],
    signup: boolean,
    registerAuth: string,
    formValues: Readonly<Record<string, unknown>>,
  ): Promise<CoreUserProfileFieldData[]> {
    await this.whenLoaded();
    const answers = await Promise.all(
      fields.map((field) => this.findHandler(field)?.getData(field, signup, registerAuth, formValues)),
    );
    return answers.filter((data) => data !== undefined);
  }

  /** New accounts have such fields, too. */
  protected override servesVisitors(): boolean {
    return true;
  }

  private findHandler({ type, datatype }: CoreUserProfileFieldRecord): CoreUserProfileFieldHandler | undefined {
    return [...this.enabledHandlers().values()].find((handler) => handler.type === (type || datatype));
  }
}
