import type { CoreTableSchema } from '@core/services/database';
import type { CoreHandlersLoader } from '@core/services/feature-handlers.service';
import type { CorePageLoader } from './page-registry';

/** What a feature brings to the app. It holds records and `import()` functions only, so that it costs nothing at start. */
export interface CoreFeature {
  readonly pages?: Readonly<Record<string, CorePageLoader>>;
  /** Tables that the database of every site holds. */
  readonly siteTables?: readonly CoreTableSchema[];
  /** Registers what the first page needs, such as entries of the main menu. Runs at start, with `inject` at hand. */
  readonly register?: () => void;
  /** Registers everything else. It is loaded after the first page shows, or with the first question to a delegate. */
  readonly handlers?: CoreHandlersLoader;
}
