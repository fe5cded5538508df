import type { CoreTableSchema } from '@core/services/database';
import type { CorePageLoader } from './page-registry';

/** What a feature brings to the app. It holds records and `import()` functions only, so that it costs nothing at start. */
export interface CoreFeature {
  readonly pages?: Readonly<Record<string, CorePageLoader>>;
  /** Tables that the database of every site holds. */
  readonly siteTables?: readonly CoreTableSchema[];
  /** Registers handlers with the delegates. Runs at start, with `inject` at hand. */
  readonly register?: () => void;
}
