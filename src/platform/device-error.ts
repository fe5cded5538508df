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

const FULL = 'QuotaExceededError';
const REFUSED = ['SecurityError', 'UnknownError'];
/** Codes of the SQL engine, of which the lowest byte counts. A full disk comes as an error of input and output, too. */
const SQL_FULL = [10, 13];
const SQL_REFUSED = 14;

/** Fails with a `DeviceError` when the storage is the problem, and with the error itself when it is the caller. */
export async function useStorage<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await work();
  } catch (error) {
    const problem = findProblem(error as Error & { code?: unknown });
    throw problem ? new DeviceError(problem, error) : error;
  }
}

/** For what the app can do without: a device on which nothing can be read has nothing. */
export async function readStored<Result>(read: Promise<Result>, otherwise: Result): Promise<Result> {
  try {
    return await read;
  } catch (error) {
    if (error instanceof DeviceError) {
      return otherwise;
    }
    throw error;
  }
}

/** The same for writing. Answers whether the device has stored it. */
export function tryToStore(write: Promise<unknown>): Promise<boolean> {
  return readStored(
    write.then(() => true),
    false,
  );
}

function findProblem({ name, code }: Error & { code?: unknown }): DeviceProblem | undefined {
  const sqlCode = name === 'SQLite3Error' ? Number(code) & 0xff : 0;
  if (name === FULL || SQL_FULL.includes(sqlCode)) {
    return 'storagefull';
  }
  return REFUSED.includes(name) || sqlCode === SQL_REFUSED ? 'storagerefused' : undefined;
}
