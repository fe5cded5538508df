import { computed, signal } from '@angular/core';
import { rejoinServiceWorker } from './files/served';
import { NetworkReturn } from './network-return';

/**
 * Why a part of the app does not come.
 * - network: the server of the app is not reached;
 * - outdated: it is, but it no longer has that part, or the browser remembers that it could not load it.
 */
export type CodeProblem = 'network' | 'outdated';

/** The part is not here. Another try may bring it. */
export class MissingCodeError extends Error {
  override readonly name = 'MissingCodeError';
}

/** How browsers call a module that did not come. One that fails by itself has an error of its own. */
const NOT_LOADED = /dynamically imported module|module script failed/i;
/** Always comes from the server. */
const PROOF = 'service-worker.js';

const waiting = signal(0);
const isOutdated = signal(false);

/** Set while somebody waits for a part of the app that does not come. The root component tells the user. */
export const codeProblem = computed((): CodeProblem | undefined =>
  waiting() ? (isOutdated() ? 'outdated' : 'network') : undefined,
);

/**
 * The one way to what the app loads late: `await loadCode(() => import('./dialogs.service'))`. Tries again until the
 * part is there, and fails only when the part itself does.
 */
export async function loadCode<Code>(load: () => Promise<Code>): Promise<Code> {
  // Some browsers never ask again for a part that did not come once, and without a network only the worker has it.
  await rejoinServiceWorker();
  return loadAnyhow(load);
}

/** The same for what runs behind the screens: nobody waits for it, so nobody is told that it does not come. */
export async function loadQuietly<Code>(load: () => Promise<Code>): Promise<Code> {
  await rejoinServiceWorker();
  const first = await loadNow(load);
  return first ? first.code : loadWhenReached(load);
}

async function loadAnyhow<Code>(load: () => Promise<Code>): Promise<Code> {
  const first = await loadNow(load);
  if (first) {
    return first.code;
  }
  waiting.update((count) => count + 1);
  try {
    return await loadWhenReached(load);
  } finally {
    waiting.update((count) => count - 1);
  }
}

/** The same for a file of the app, such as its texts. */
export function loadAsset(address: string): Promise<Response> {
  return loadAnyhow(async () => {
    const response = await askForAsset(address);
    if (!response) {
      throw new MissingCodeError(address);
    }
    return response;
  });
}

/** The same for a file that need not exist. */
export function loadAssetIfAny(address: string): Promise<Response | undefined> {
  return loadAnyhow(() => askForAsset(address));
}

/** Gives nothing when the server has no such file. Many servers answer with the start page then. */
async function askForAsset(address: string): Promise<Response | undefined> {
  // Browsers may keep that page for a while.
  const response = await fetch(address, { cache: 'no-cache' }).catch(() => undefined);
  if (!response || response.status >= 500) {
    throw new MissingCodeError(address);
  }
  const isPage = response.headers.get('content-type')?.startsWith('text/html');
  return response.ok && !isPage ? response : undefined;
}

async function loadWhenReached<Code>(load: () => Promise<Code>): Promise<Code> {
  const network = new NetworkReturn();
  isOutdated.set(false);
  for (;;) {
    await network.wait();
    const result = await loadNow(load);
    if (result) {
      return result.code;
    }
    isOutdated.set(await isServerReached());
  }
}

/** One try: gives nothing when the part does not come. */
export async function loadNow<Code>(load: () => Promise<Code>): Promise<{ readonly code: Code } | undefined> {
  try {
    return { code: await load() };
  } catch (error) {
    if (error instanceof MissingCodeError || (error instanceof TypeError && NOT_LOADED.test(error.message))) {
      return undefined;
    }
    throw error;
  }
}

function isServerReached(): Promise<boolean> {
  return fetch(PROOF, { method: 'HEAD', cache: 'no-store', credentials: 'omit' }).then(
    ({ ok }) => ok,
    () => false,
  );
}
