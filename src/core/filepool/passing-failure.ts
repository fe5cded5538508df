import { CoreError, type CoreErrorKind } from '@core/services/error';
import { DeviceError } from '@platform/device-error';
import { BROKEN_FILE } from './downloads.service';

/** These say nothing of the file itself. */
const PASSING: readonly CoreErrorKind[] = ['unreachable', 'session', 'policy', 'maintenance'];

/** Whether what did not come may come another time. Until then nothing else comes either. */
export function isPassingFailure(error: unknown): boolean {
  if (error instanceof DeviceError) {
    return error.problem === 'storagefull';
  }
  // Another tab may still be writing the file.
  const isLocked = (error as Error).name === 'NoModificationAllowedError';
  const isBroken = CoreError.hasCode(error, BROKEN_FILE);
  return isLocked || (error instanceof CoreError && PASSING.includes(error.kind) && !isBroken);
}
