/**
 * What the device did not do.
 * - storagefull: there is no room left;
 * - storagerefused: the browser keeps nothing here, as in some private windows;
 * - windowblocked: the browser did not open a window.
 */
export type DeviceProblem = 'storagefull' | 'storagerefused' | 'windowblocked';

export class DeviceError extends Error {
  override readonly name = 'DeviceError';

  constructor(
    readonly problem: DeviceProblem,
    cause?: unknown,
  ) {
    super(problem, { cause });
  }
}

/** Codes of the SQL engine, of which the lowest byte counts. A full disk comes as an error of input and output, too. */
const SQL_FULL = [10, 13];
const SQL_REFUSED = 14;

/** Tells a storage problem from a mistake of the caller, which is handed back as it is. */
export function toStorageError(error: unknown): unknown {
  const { name, code } = Object(error) as { name?: string; code?: unknown };
  const sqlCode = name === 'SQLite3Error' && typeof code === 'number' ? code & 0xff : undefined;
  if (name === 'QuotaExceededError' || (sqlCode !== undefined && SQL_FULL.includes(sqlCode))) {
    return new DeviceError('storagefull', error);
  }
  if (name === 'SecurityError' || name === 'StorageRefused' || sqlCode === SQL_REFUSED) {
    return new DeviceError('storagerefused', error);
  }
  return error;
}
