import type { OpenAnswer, OpenFunctionName, SiteAnswer, SiteFunctionName } from '@contract/functions';

type Answer<Name> = Name extends SiteFunctionName
  ? SiteAnswer<Name>
  : Name extends OpenFunctionName
    ? OpenAnswer<Name>
    : never;

type FunctionName = SiteFunctionName | OpenFunctionName;
/** Every other function creates or changes something, and the one for a token uses up the code that it takes. */
export const QUESTION = /^(?!core_auth_get_token$).*_(get|search|check|is)_/;
type Change = Exclude<FunctionName, `${string}_${'get' | 'search' | 'check' | 'is'}_${string}`> | 'core_auth_get_token';
/** Nothing where the site says whether it is done. */
type WithProof<Name> = Answer<Name> extends { status: boolean } ? never : Name;

interface Expected<Name> {
  /** Without these the answer is of no use. */
  readonly needed: Partial<Answer<Name>>;
  /** What takes the place of a field that is missing. */
  readonly defaults: Partial<Answer<Name>>;
}

/** The answers on which the app's start stands. A field counts as there when it is of the same type as here. */
const EXPECTED: { readonly [Name in FunctionName]?: Expected<Name> } = {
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

/**
 * By what one knows that the site has made a change: one of these fields is in its answer. Where none is certain, anything but
 * an error will do.
 */
const PROOFS: { readonly [Name in Change as WithProof<Name>]: readonly (keyof Answer<Name>)[] } = {
  auth_email_signup_user: ['success'],
  core_auth_get_token: ['token'],
  core_auth_start_password_reset: ['notice'],
  core_auth_start_phone_reset: ['notice'],
  core_auth_update_password: ['notice'],
  core_message_add_message: ['messageid'],
  core_note_add_note: ['noteid'],
  core_user_remove_user_device: ['removed'],
  core_user_update_picture: ['profileimageurl'],
  core_user_update_profile: ['success'],
  mod_assign_save_submission: ['timemodified'],
  mod_chat_add_message: ['messageid'],
  mod_chat_start_session: ['sessionid'],
  mod_choice_submit_responses: ['responses'],
  mod_data_add_entry: ['newentryid', 'fieldnotifications'],
  mod_data_update_entry: ['updated', 'fieldnotifications'],
  mod_feedback_submit_page: ['jumpto'],
  mod_forum_add_discussion: ['discussionid'],
  mod_forum_add_post: ['postid'],
  mod_glossary_add_entry: ['entryid'],
  mod_lesson_finish_retake: [],
  mod_lesson_start_retake: ['retake'],
  mod_lesson_submit_page: ['newpageid', 'buttons'],
  mod_quiz_save_answers: ['sequences'],
  mod_quiz_start_attempt: ['attempt'],
  mod_quiz_submit_answers: ['state'],
  mod_wiki_add_page: ['pageid'],
  mod_wiki_start_page_edit: ['version'],
  mod_wiki_update_page: ['version'],
  mod_workshop_add_submission: ['submissionid'],
  mod_workshop_save_assessment: ['grade'],
  mod_workshop_update_submission: ['submissionid'],
};

/** They stand in the list of accounts, where one site would hide the others. */
const SHOWN_NAMES = ['fullname', 'sitename'];
const LONGEST_NAME = 255;

/** Gives the answer with every field that the app reads without asking, or nothing when it is of no use. */
export function completeAnswer(name: FunctionName, answer: object): object | undefined {
  const { needed, defaults } = EXPECTED[name] ?? { needed: {}, defaults: {} };
  if (!isAnswer(name, answer) || missingFields(answer, needed).length) {
    return undefined;
  }
  const changed = [
    ...missingFields(answer, defaults),
    ...shortenNames(answer, defaults),
    ...(name === 'tool_mobile_get_config' ? writeAsTexts(answer) : []),
  ];
  return changed.length ? { ...answer, ...Object.fromEntries(changed) } : answer;
}

/**
 * A site where something broke can say so in a record without a kind. That neither ends what the user has written nor takes
 * the place of what the site said before.
 */
function isAnswer(name: FunctionName, answer: object): boolean {
  const { [name]: proofs }: Partial<Record<FunctionName, readonly string[]>> = PROOFS;
  if (proofs?.length) {
    return proofs.some((field) => field in answer);
  }
  const isTold = proofs || QUESTION.test(name) || ('status' in answer && typeof answer.status === 'boolean');
  return !!isTold && !('error' in answer);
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
