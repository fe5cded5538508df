import { Injectable, inject, signal } from '@angular/core';
import { CoreConfigConstants } from '@core/services/config-constants';
import { KeyValueStore } from '@platform/key-value-store';
import { loadAsset } from '@platform/load-code';

const STORED_LANGUAGE = 'language';
const FALLBACK = 'en';

type Texts = Readonly<Record<string, string>>;

/** The texts of the app in the current language, by key. */
@Injectable({ providedIn: 'root' })
export class CoreLangProvider {
  /** Code of the current language. */
  readonly current = signal(FALLBACK);

  private readonly texts = signal<Texts>({});
  private readonly config = inject(CoreConfigConstants);
  private readonly store = inject(KeyValueStore);

  /** Loads the language that the user chose, else the first of the browser's that the app speaks. */
  async start(): Promise<void> {
    const { languages, default_lang } = this.config.values;
    const wanted = [this.store.get(STORED_LANGUAGE) ?? '', ...navigator.languages].map((code) => code.toLowerCase());
    const offered = wanted.flatMap((code) => [code, code.split('-')[0]]).find((code) => code in languages);
    await this.load(offered ?? (default_lang || FALLBACK));
  }

  /** Looks a text up at once. {{name}} takes the value of that name, {{$a.name}} a field of the value `$a`. */
  instant(key: string, values: Readonly<Record<string, unknown>> = {}): string {
    const text = this.texts()[key] ?? key;
    return text.replace(/\{\{\s*([\w$.]+)\s*\}\}/g, (placeholder, path: string) => {
      const value = path.split('.').reduce<unknown>((record, name) => (record as Texts | undefined)?.[name], values);
      return value === undefined || value === null ? placeholder : String(value);
    });
  }

  async getCurrentLanguage(): Promise<string> {
    return this.current();
  }

  /** Shows the app's texts in that language and keeps the choice. The caller triggers `LANGUAGE_CHANGED`. */
  async changeCurrentLanguage(code: string): Promise<void> {
    await this.load(code);
    this.store.set(STORED_LANGUAGE, code);
  }

  private async load(code: string): Promise<void> {
    const response = await loadAsset(`assets/lang/${code}.json`);
    if (!response.ok) {
      throw new Error(`There are no texts for the language ${code}`);
    }
    this.texts.set(await response.json());
    this.current.set(code);
    document.documentElement.lang = code;
  }
}
