import type { CoreBuildConfiguration } from '@core/services/config-constants';
import type { FileStorage } from '@platform/files/file-storage';
import { loadAsset } from '@platform/load-code';
import { FALLBACK, addressOfTexts, chooseLanguage } from './locales';

/** A file: small texts of the browser reach the disk only seconds later, and are lost when it ends before. */
export const STORED_LANGUAGE = 'language';

/** By key. */
export type Texts = Readonly<Record<string, string>>;

/** The language in which the app starts, with its texts. */
interface FirstTexts {
  readonly code: string;
  readonly texts: Texts;
}

declare global {
  /** Asked for by the start page. */
  var textsOfStart: Promise<FirstTexts | undefined> | undefined;
}

export async function loadFirstTexts(
  configuration: CoreBuildConfiguration,
  files: Pick<FileStorage, 'readText'>,
): Promise<FirstTexts> {
  const begun = await globalThis.textsOfStart?.catch(() => undefined);
  if (begun) {
    return begun;
  }
  // Empty when the user has chosen none.
  const stored = await files.readText(STORED_LANGUAGE).catch(() => '');
  const wanted = chooseLanguage(configuration, stored);
  const code = (await isHere(wanted)) ? wanted : FALLBACK;
  return { code, texts: await loadTexts(code) };
}

export async function loadTexts(code: string): Promise<Texts> {
  return (await loadAsset(addressOfTexts(code))).json();
}

/** Without a network the device has the English texts, and those of languages that somebody used. */
async function isHere(code: string): Promise<boolean> {
  if (code === FALLBACK || navigator.onLine) {
    return true;
  }
  try {
    return (await caches.match(addressOfTexts(code))) !== undefined;
  } catch {
    // This browser keeps nothing.
    return false;
  }
}
