import { Injectable, computed, inject, signal } from '@angular/core';
import { CoreConfigConstants } from '@core/services/config-constants';
import { FileStorage } from '@platform/files/file-storage';
import { loadAsset } from '@platform/load-code';
import { FALLBACK, addressOfTexts, chooseLanguage, directionOf, localesOf, runsAgainst, tagOf } from './locales';

/** A file: small texts of the browser reach the disk only seconds later, and are lost when it ends before. */
const STORED_LANGUAGE = 'language';

type Texts = Readonly<Record<string, string>>;

/** The texts of the app in the current language, by key. */
@Injectable({ providedIn: 'root' })
export class CoreLangProvider {
  /** Code of the current language. */
  readonly current = signal(FALLBACK);
  /** The current language for the formats of the browser. */
  readonly locales = computed(() => localesOf(this.current()));

  private readonly texts = signal<Texts>({});
  /** Texts that the current site brings, by language. */
  private readonly siteTexts = signal<Readonly<Record<string, Texts>>>({});
  private readonly shownSiteTexts = computed((): Texts => {
    const all = this.siteTexts();
    const current = this.current();
    if (!Object.keys(all).length) {
      return {};
    }
    const codes = [FALLBACK, this.config.values.default_lang, current.split('-')[0], current];
    // One that lacks a text shows that of another language rather than its key.
    return Object.assign({}, ...Object.values(all), ...codes.map((code) => all[code]));
  });
  private readonly config = inject(CoreConfigConstants);
  private readonly files = inject(FileStorage);
  /** Read at once, while the rest of the app is made ready. */
  private readonly stored = this.readStored();
  private changes = 0;

  async start(): Promise<void> {
    const wanted = chooseLanguage(this.config.values, await this.stored);
    const code = (await isHere(wanted)) ? wanted : FALLBACK;
    this.show(code, await this.load(code));
  }

  /** Looks a text up at once. {{name}} takes the value of that name, {{$a.name}} a field of the value `$a`. */
  instant(key: string, values: Readonly<Record<string, unknown>> = {}): string {
    const text = this.texts()[key] ?? this.shownSiteTexts()[key] ?? key;
    return text.replace(/\{\{\s*([\w$.]+)\s*\}\}/g, (placeholder, path: string) => {
      const value = path.split('.').reduce<unknown>((record, name) => (record as Texts | undefined)?.[name], values);
      return value === undefined || value === null ? placeholder : this.setApart(String(value));
    });
  }

  /** A name in another script keeps its full stop or question mark, and turns around no sentence that begins with it. */
  private setApart(value: string): string {
    return runsAgainst(this.current(), value) ? `\u2068${value}\u2069` : value;
  }

  /** Shows them beside those of the app, and in the place of those that the site before has brought. */
  setSiteTexts(texts: Readonly<Record<string, Texts>>): void {
    this.siteTexts.set(texts);
  }

  hasSiteText(key: string): boolean {
    return key in this.shownSiteTexts();
  }

  async getCurrentLanguage(): Promise<string> {
    return this.current();
  }

  /**
   * Shows the app's texts in that language and keeps the choice, for as long as the device lets it. The caller triggers
   * `LANGUAGE_CHANGED`.
   */
  async changeCurrentLanguage(code: string): Promise<void> {
    const change = ++this.changes;
    const texts = await this.load(code);
    // The keyboard goes through a list of languages faster than they load.
    if (change === this.changes) {
      await this.files.write(STORED_LANGUAGE, code).catch(() => {});
      this.show(code, texts);
    }
  }

  /** Empty when the user has chosen none. */
  private async readStored(): Promise<string> {
    try {
      return await this.files.readText(STORED_LANGUAGE);
    } catch {
      return '';
    }
  }

  private async load(code: string): Promise<Texts> {
    const response = await loadAsset(addressOfTexts(code));
    if (!response.ok) {
      throw new Error(`There are no texts for the language ${code}`);
    }
    return response.json();
  }

  private show(code: string, texts: Texts): void {
    this.texts.set(texts);
    this.current.set(code);
    const page = document.documentElement;
    page.lang = tagOf(code);
    // The browser would look through all its styles for nothing.
    if (directionOf(code) !== (page.dir || 'ltr')) {
      page.dir = directionOf(code);
    }
  }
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
