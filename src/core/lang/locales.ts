import type { CoreBuildConfiguration } from '@core/services/config-constants';

export const FALLBACK = 'en';

/** The languages whose codes are not those of the browser. */
const TAGS: Readonly<Record<string, string>> = {
  'de-du': 'de',
  no: 'nb',
  pt: 'pt-PT',
  'sr-cr': 'sr-Cyrl',
  'sr-lt': 'sr-Latn',
  un: 'my',
  zg: 'my-Qaag',
  'zh-cn': 'zh-Hans',
  'zh-tw': 'zh-Hant',
};
/** Whose numbers and dates a language takes where the browser does not know its own. */
const NEIGHBOURS: Readonly<Record<string, string>> = { eu: 'es', tg: 'ru' };
/** Most of their texts are English, and so are the dates between them. */
const ENGLISH = new Set(['un', 'zg']);
const RIGHT_TO_LEFT = new Set(['ar', 'fa', 'he']);
const SCRIPTS_FROM_RIGHT = '\\p{Script=Arabic}\\p{Script=Hebrew}\\p{Script=Syriac}\\p{Script=Thaana}\\p{Script=Nko}';
/** A letter of a script that is written in that direction. */
export const LETTERS = {
  rtl: new RegExp(`[${SCRIPTS_FROM_RIGHT}]`, 'u'),
  ltr: new RegExp(`(?![${SCRIPTS_FROM_RIGHT}])\\p{L}`, 'u'),
};

/** What browsers call the language. */
export function tagOf(code: string): string {
  return TAGS[code] ?? code;
}

/** For the formats of the browser, with the digits and the calendar of the texts. */
export function localesOf(code: string): string[] {
  const tags = ENGLISH.has(code) ? ['en'] : [tagOf(code), NEIGHBOURS[code]];
  return tags.filter(Boolean).map((tag) => `${tag}-u-ca-gregory-nu-latn`);
}

/**
 * English as the country of the browser writes its dates: "10/11" is in October for some, and in November for most. They keep
 * the twelve hours of the English texts. Nothing for the United States, or where the browser names no country.
 */
export function englishOfCountry(): string | undefined {
  const tag = navigator.languages.find((language) => /^en-[a-z]{2}$/i.test(language));
  return tag && tag !== 'en-US' ? `${tag}-u-ca-gregory-hc-h12-nu-latn` : undefined;
}

export function directionOf(code: string): 'ltr' | 'rtl' {
  return RIGHT_TO_LEFT.has(code) ? 'rtl' : 'ltr';
}

/** Whether any of the text is written in the direction that the language does not have. */
export function runsAgainst(code: string, text: string): boolean {
  return LETTERS[directionOf(code) === 'rtl' ? 'ltr' : 'rtl'].test(text);
}

/** The language that the user chose, else the first of the browser's that the app speaks. */
export function chooseLanguage({ languages, default_lang }: CoreBuildConfiguration, stored: string): string {
  const codes = Object.keys(languages);
  const wanted = [stored, ...navigator.languages].filter(Boolean);
  return wanted.map((language) => findLanguage(language, codes)).find(Boolean) ?? (default_lang || FALLBACK);
}

export function addressOfTexts(code: string): string {
  return `assets/lang/${code}.json`;
}

/** The one of these languages that whoever reads the wanted one reads most easily: "zh-HK" is written as "zh-tw". */
export function findLanguage(wanted: string, codes: readonly string[]): string | undefined {
  const code = wanted.toLowerCase();
  const near = [code, code.split('-')[0]].find((name) => codes.includes(name));
  if (near) {
    return near;
  }
  const writing = writingOf(wanted);
  return codes.find((offered) => writingOf(tagOf(offered)) === writing);
}

/** The language and its script. */
function writingOf(tag: string): string {
  try {
    const { language, script } = new Intl.Locale(tag).maximize();
    return `${language === 'nn' ? 'nb' : language}-${script}`;
  } catch {
    // Browsers and files hold what they like.
    return tag;
  }
}
