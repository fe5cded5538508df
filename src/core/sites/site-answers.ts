import type { OpenAnswer, OpenFunctionName, SiteAnswer, SiteFunctionName } from '@contract/functions';

type Answer<Name> = Name extends SiteFunctionName
  ? SiteAnswer<Name>
  : Name extends OpenFunctionName
    ? OpenAnswer<Name>
    : never;

interface Expected<Name> {
  /** Without these the answer is of no use. */
  readonly needed: Partial<Answer<Name>>;
  /** What takes the place of a field that is missing. */
  readonly defaults: Partial<Answer<Name>>;
}

/** The answers on which the app's start stands. A field counts as there when it is of the same type as here. */
const EXPECTED: { readonly [Name in SiteFunctionName | OpenFunctionName]?: Expected<Name> } = {
  core_site_get_info: {
    needed: { userid: 0, username: '', siteurl: '' },
    defaults: {
      fullname: '',
      firstname: '',
      lastname: '',
      userpictureurl: '',
      sitename: '',
      sitehomeid: 1,
      userhomepage: 1,
      userquota: 0,
      functions: [],
      service: '',
      candownloadfiles: false,
      canuploadfiles: false,
      filekey: '',
    },
  },
  core_site_get_public_config: {
    needed: { enablewebservices: true, enablemobilewebservice: true },
    defaults: {
      sitename: '',
      maintenanceenabled: false,
      typeoflogin: 1,
      registerauth: '',
      identityproviders: [],
      disabledfeatures: '',
      maintenancemessage: '',
      logourl: '',
      compactlogourl: '',
      authinstructions: '',
      launchurl: '',
      forgottenpasswordurl: '',
      supportname: '',
      supportemail: '',
      country: '',
    },
  },
  auth_email_get_signup_settings: { needed: {}, defaults: { namefields: [], profilefields: [] } },
  core_site_get_mobile_plugin: { needed: {}, defaults: { code: 0, coreSupported: false } },
};

/** They stand in the list of accounts, where one site would hide the others. */
const SHOWN_NAMES = ['fullname', 'sitename'];
const LONGEST_NAME = 255;

/** Gives the answer with every field that the app reads without asking, or nothing when it is of no use. */
export function completeAnswer(name: SiteFunctionName | OpenFunctionName, answer: object): object | undefined {
  const { needed, defaults } = EXPECTED[name] ?? { needed: {}, defaults: {} };
  if (missingFields(answer, needed).length) {
    return undefined;
  }
  const changed = [
    ...missingFields(answer, defaults),
    ...shortenNames(answer, defaults),
    ...(name === 'tool_mobile_get_config' ? writeAsTexts(answer) : []),
  ];
  return changed.length ? { ...answer, ...Object.fromEntries(changed) } : answer;
}

/** The configuration holds texts only, and every page reads it. Some sites write its numbers and switches as such. */
function writeAsTexts(answer: object): [string, unknown][] {
  return Object.entries(answer)
    .filter(([, value]) => typeof value !== 'string')
    .map(([key, value]) => [key, ['number', 'boolean'].includes(typeof value) ? String(Number(value)) : '']);
}

function shortenNames(answer: object, expected: object): [string, unknown][] {
  return Object.entries(answer)
    .filter(([key, value]) => key in expected && SHOWN_NAMES.includes(key) && typeof value === 'string')
    .filter(([, name]) => name.length > LONGEST_NAME)
    .map(([key, name]) => [key, `${name.slice(0, LONGEST_NAME)}…`]);
}

function missingFields(answer: object, expected: object): [string, unknown][] {
  const fields = answer as Record<string, unknown>;
  return Object.entries(expected).filter(([key, value]) => typeOf(fields[key]) !== typeOf(value));
}

function typeOf(value: unknown): string {
  return Array.isArray(value) ? 'array' : typeof value;
}
