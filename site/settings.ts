import type { SignupSettings } from '@contract/accounts';
import type { MobilePlugin, PublicConfig, SiteInfo } from '@contract/site';
import { PROFILE_FIELDS } from './seed/profile-fields';

type SharedInfo = Pick<
  SiteInfo,
  'sitehomeid' | 'userhomepage' | 'userquota' | 'version' | 'release' | 'candownloadfiles' | 'canuploadfiles'
>;

/** What the site's owner decides. `service` is that of the additional plug-in, when it is installed. */
export interface SiteSettings extends PublicConfig, SharedInfo, MobilePlugin, SignupSettings {
  /** "1": an account that signs out of the app leaves it. */
  tool_mobile_forcelogout: string;
  tool_mobile_custommenuitems: string;
  tool_mobile_apppolicy: string;
  /** Address of the policy that every user has to accept; empty for none. */
  sitepolicy: string;
  frontpageloggedin: string;
  /** The age at which people may sign up by themselves, by country; "*" for all others. */
  agesofconsent: Readonly<Record<string, number>>;
  numsections: string;
  /** Seconds until the site lists a course that a user has joined. */
  enrolmentdelay: number;
  /** Largest file that may be uploaded, in bytes. */
  maxupload: number;
  /** Endings of the names of files that nobody may upload. */
  refusedfiles: readonly string[];
}

export function defaultSettings(address: string): SiteSettings {
  return {
    sitename: 'Linden Hill School',
    logourl: `${address}/pluginfile.php/1/core_admin/logo/1/logo.svg`,
    compactlogourl: `${address}/pluginfile.php/1/core_admin/logo/1/compact-logo.svg`,
    enablewebservices: true,
    enablemobilewebservice: true,
    maintenanceenabled: false,
    typeoflogin: 1,
    registerauth: 'email',
    launchurl: `${address}/login/launch`,
    identityproviders: [
      { id: 'county', name: 'County Schools ID', iconurl: `${address}/pluginfile.php/1/core_admin/logo/1/county.svg` },
    ],
    supportname: 'Linden Hill office',
    supportemail: 'office@lindenhill.example',
    country: 'GB',
    disabledfeatures: '',

    sitehomeid: 1,
    userhomepage: 0,
    userquota: 10 * 1024 * 1024,
    version: '2025090100',
    release: '3.7',
    candownloadfiles: true,
    canuploadfiles: true,

    code: 0,
    coreSupported: true,

    namefields: ['firstname', 'lastname'],
    passwordpolicy: 'At least 8 characters, and one of them no letter.',
    defaultcity: 'Linden Hill',
    profilefields: PROFILE_FIELDS,
    agesofconsent: { '*': 16, AT: 14, ES: 14 },

    tool_mobile_forcelogout: '0',
    tool_mobile_custommenuitems: [
      `School rules|${address}/policy|inappbrowser|en|document-text`,
      `Normas de la escuela|${address}/policy|inappbrowser|es|document-text`,
    ].join('\n'),
    tool_mobile_apppolicy: '',
    sitepolicy: `${address}/policy`,
    frontpageloggedin: '0,7,4,6',
    numsections: '1',
    enrolmentdelay: 2,
    maxupload: 100 * 1024 * 1024,
    refusedfiles: ['.exe', '.msi', '.bat'],
  };
}

export function pick<Name extends keyof SiteSettings>(
  settings: SiteSettings,
  names: readonly Name[],
): Pick<SiteSettings, Name> {
  return Object.fromEntries(names.map((name) => [name, settings[name]])) as Pick<SiteSettings, Name>;
}
