import { Injectable, computed, inject, signal } from '@angular/core';
import { CoreConfigConstants } from '@core/services/config-constants';
import { FileStorage } from '@platform/files/file-storage';
import { FALLBACK, directionOf, localesOf, runsAgainst, tagOf } from './locales';
import { STORED_LANGUAGE, Texts, loadTexts } from './texts';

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
  private changes = 0;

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
    const texts = await loadTexts(code);
    // The keyboard goes through a list of languages faster than they load.
    if (change === this.changes) {
      await this.files.write(STORED_LANGUAGE, code).catch(() => {});
      this.show(code, texts);
    }
  }

  show(code: string, texts: Texts): void {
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
