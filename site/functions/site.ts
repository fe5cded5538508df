/*
 * Answers the functions that concern the site as a whole and the caller's own session. The
 * handlers of the first table read nothing but the settings, while those of the second also work
 * on the account and token of the caller. The settings answers are cut down by name lists, so what
 * is not listed stays out.
 */
import type { PublicConfig, SiteConfig } from '@contract/site';
import { refuse } from '../failure';
import { pick } from '../settings';
import { endToken, makeWindowKey } from '../sign-in';
import { type OpenHandlers, type SiteHandlers, text } from './define';

/**
 * `satisfies` makes the compiler reject a name that PublicConfig does not have.
 */
const PUBLIC = [
  'sitename',
  'logourl',
  'compactlogourl',
  'enablewebservices',
  'enablemobilewebservice',
  'maintenanceenabled',
  'maintenancemessage',
  'typeoflogin',
  'registerauth',
  'authinstructions',
  'launchurl',
  'forgottenpasswordurl',
  'identityproviders',
  'agedigitalconsentverification',
  'supportname',
  'supportemail',
  'country',
  'disabledfeatures',
] as const satisfies (keyof PublicConfig)[];

const CONFIG = [
  'tool_mobile_forcelogout',
  'tool_mobile_custommenuitems',
  'tool_mobile_apppolicy',
  'sitepolicy',
  'frontpageloggedin',
  'numsections',
  'disabledfeatures',
] as const;

export const openSiteFunctions = {
  core_site_get_public_config: {
    params: {},
    answer: (_, { settings }): PublicConfig => pick(settings, PUBLIC),
  },
  core_site_get_mobile_plugin: {
    params: {},
    answer: (_, { settings }) => pick(settings, ['code', 'warning', 'service', 'coreSupported']),
  },
} satisfies OpenHandlers;

/** These answer a user who has not accepted the site policy, too. */
export const sessionFunctions = {
  core_site_get_info: {
    params: {},
    answer: (_, { site, account, token }) => ({
      ...pick(site.settings, ['sitename', 'sitehomeid', 'userhomepage', 'userquota', 'version', 'release']),
      ...pick(site.settings, ['candownloadfiles', 'canuploadfiles']),
      siteurl: site.address,
      userid: account.id,
      username: account.username,
      fullname: `${account.firstname} ${account.lastname}`,
      firstname: account.firstname,
      lastname: account.lastname,
      userpictureurl: site.pictureOf(account),
      functions: site.offered(),
      service: token.service,
      filekey: token.filekey,
    }),
  },
  tool_mobile_get_config: {
    params: {},
    answer: (_, { site }): SiteConfig => pick(site.settings, CONFIG),
  },
  core_site_get_login_address: {
    params: { privatetoken: text, url: text },
    answer({ privatetoken, url }, { site, token }) {
      if (privatetoken !== token.privatetoken) {
        refuse('invalidvalue', 'Please sign in to the app again to open this page.');
      }
      // `canParse` comes first because `new URL` throws on malformed text. Origins are compared
      // instead of the beginnings of the texts, since a longer host name can begin like the site's
      // own.
      if (!URL.canParse(url) || new URL(url).origin !== new URL(site.address).origin) {
        refuse('nopermission', 'This address is not part of the site.');
      }
      // The wanted page goes into `makeWindowKey`, not into the address, which carries just the
      // key.
      return { address: `${site.address}/login/window?key=${makeWindowKey(site, token, url)}` };
    },
  },
  core_site_mark_policy_accepted: {
    params: {},
    answer(_, { account }) {
      // This is set on the account object itself, so a second call changes nothing.
      account.policyaccepted = true;
      return { status: true };
    },
  },
  core_site_finish_session: {
    params: {},
    answer(_, { site, token }) {
      endToken(site, token);
      return { status: true };
    },
  },
} satisfies SiteHandlers;
