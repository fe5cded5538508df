import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import { CoreDelegateBase } from '@core/services/delegate-base';
import type {
  CoreUserProfileFieldData,
  CoreUserProfileFieldHandler,
  CoreUserProfileFieldRecord,
} from './profile-field.records';

/** The types of the profile fields that a site adds. */
export abstract class CoreUserProfileFieldDelegate extends CoreDelegateBase<CoreUserProfileFieldHandler> {
  /** Nothing for a type that no enabled handler serves. */
  abstract getComponent(field: CoreUserProfileFieldRecord): CoreComponentLoader | undefined;

  /** One record for each field that yields a value, in the order of the fields. */
  abstract getDataForFields(
    fields: readonly CoreUserProfileFieldRecord[],
    signup: boolean,
    registerAuth: string,
    formValues: Readonly<Record<string, unknown>>,
  ): Promise<CoreUserProfileFieldData[]>;
}
