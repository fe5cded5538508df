import { DestroyRef, Injectable, effect, inject, signal } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { englishOfCountry } from '@core/lang/locales';
import { loadCode } from '@platform/load-code';
import dayjs from 'dayjs/esm';
import calendar from 'dayjs/esm/plugin/calendar';
import duration from 'dayjs/esm/plugin/duration';
import localizedFormat from 'dayjs/esm/plugin/localizedFormat';
import relativeTime from 'dayjs/esm/plugin/relativeTime';
import { makeLocale } from './dates-locale';

dayjs.extend(localizedFormat);
dayjs.extend(calendar);
dayjs.extend(relativeTime);
dayjs.extend(duration);

const MINUTE = 60_000;
const ENGLISH = 'en';
/** Under this name the library has English dates as another country than the United States writes them. */
const ENGLISH_ELSEWHERE = 'en-elsewhere';

/** The languages that browsers do not know. For all others they have the names and the order of dates. */
const LOCALES: Readonly<Record<string, () => Promise<unknown>>> = {
  eu: () => import('dayjs/esm/locale/eu'),
  tg: () => import('dayjs/esm/locale/tg'),
};

/**
 * Dates and durations in the app's language. Import it from code that is loaded late: it brings the date library.
 * What reads from it in a template is redrawn when another language has been chosen and its names have arrived, and each
 * minute: what was today is yesterday then, and a traveller comes into another time zone.
 */
@Injectable({ providedIn: 'root' })
export class CoreDates {
  private readonly lang = inject(CoreLangProvider);
  private readonly loaded = signal(ENGLISH);
  /** The language of the dates. It follows that of the texts a moment later. */
  readonly language = this.loaded.asReadonly();
  private readonly minute = signal(0);

  constructor() {
    effect(() => void this.load(this.lang.current(), this.lang.locales()));
    const tick = () => this.minute.set(Math.floor(Date.now() / MINUTE));
    const ticking = setInterval(tick, MINUTE);
    // Timers stand still while a phone sleeps.
    document.addEventListener('visibilitychange', tick);
    inject(DestroyRef).onDestroy(() => {
      clearInterval(ticking);
      document.removeEventListener('visibilitychange', tick);
    });
  }

  date(milliseconds: number): dayjs.Dayjs {
    this.minute();
    return dayjs(milliseconds).locale(this.loaded());
  }

  duration(seconds: number): ReturnType<typeof dayjs.duration> {
    return dayjs.duration(seconds, 'seconds').locale(this.loaded());
  }

  private async load(language: string, locales: string[]): Promise<void> {
    const isEnglish = locales[0].startsWith(ENGLISH);
    const country = isEnglish && englishOfCountry();
    const name = country ? ENGLISH_ELSEWHERE : isEnglish ? ENGLISH : language;
    if (language in LOCALES) {
      await loadCode(LOCALES[language]);
    } else if (name !== ENGLISH) {
      dayjs.locale(makeLocale(name, country ? [country] : locales), undefined, true);
    }
    if (language === this.lang.current()) {
      this.loaded.set(name);
    }
  }
}
