import type { Done, NoArgs, PlainText } from './common';

export interface IdentityProvider {
  id: string;
  name: string;
  iconurl: string;
}

export interface PublicConfig {
  sitename: PlainText;
  logourl?: string;
  compactlogourl?: string;
  enablewebservices: boolean;
  enablemobilewebservice: boolean;
  maintenanceenabled: boolean;
  maintenancemessage?: string;
  /** 1: in the app, 2: in the browser, 3: in the in-app browser. */
  typeoflogin: number;
  /** "email": e-mail sign-up. */
  registerauth: string;
  authinstructions?: string;
  launchurl?: string;
  forgottenpasswordurl?: string;
  identityproviders: IdentityProvider[];
  agedigitalconsentverification?: boolean;
  supportname?: string;
  supportemail?: string;
  country?: string;
  /** Feature keys joined by ",". */
  disabledfeatures: string;
}

export interface MobilePlugin {
  /** 0: `typeoflogin` of the public configuration decides. */
  code: number;
  /** Translation key. */
  warning?: string;
  service?: string;
  coreSupported: boolean;
}

export interface SiteInfo {
  userid: number;
  username: string;
  fullname: PlainText;
  firstname: string;
  lastname: string;
  userpictureurl: string;
  siteurl: string;
  sitename: PlainText;
  sitehomeid: number;
  /** 0: site home, 1: courses. */
  userhomepage: number;
  /** Bytes; 0: none. */
  userquota: number;
  version: string;
  release: string;
  /** Every function on offer. */
  functions: string[];
  /** The service that the token was made for. */
  service: string;
  candownloadfiles: boolean;
  canuploadfiles: boolean;
  filekey: string;
}

/** Configuration texts by name, such as "tool_mobile_forcelogout". */
export type SiteConfig = Record<string, string>;

export interface OpenSiteFunctions {
  core_site_get_public_config: { args: NoArgs; answer: PublicConfig };
  core_site_get_mobile_plugin: { args: NoArgs; answer: MobilePlugin };
}

export interface SiteSessionFunctions {
  core_site_get_info: { args: NoArgs; answer: SiteInfo };
  tool_mobile_get_config: { args: NoArgs; answer: SiteConfig };
  core_site_get_login_address: { args: { privatetoken: string; url: string }; answer: { address: string } };
  core_site_mark_policy_accepted: { args: NoArgs; answer: Done };
  /**
   * Ends the token, and with it its file key, its event stream and the browser sessions that its login addresses began.
   * Not every site offers it.
   */
  core_site_finish_session: { args: NoArgs; answer: Done };
}
