/*
 * Keeps what users have chosen about how news reaches them, and describes those choices for two
 * settings pages. A choice is stored as a named text for each kind of news and each state, online
 * or not; its value lists processors. Where nothing is stored, the usual processors of the kind
 * apply. Reading goes through `chosen`, which both the descriptions and `processorsFor` use, so
 * the pages show what really takes effect. Writing goes through `updatePreferences`, which checks
 * everything before it stores anything.
 */
import type { SiteAnswer } from '@contract/functions';
import type { NotificationComponent, NotificationPreferences } from '@contract/notifications';
import type { Visitor } from './course-access';
import { refuse } from './failure';
import type { Preference } from './records/notifications';
import { triesPlugins } from './trial-class';

/** The ways in which news reaches people. */
const PROCESSORS = [
  { name: 'pushlane', displayname: 'On your devices', hassettings: true },
  { name: 'email', displayname: 'By e-mail', hassettings: false },
  { name: 'noticeboard', displayname: 'On the screen in the hall', hassettings: true },
] as const;
type Processor = (typeof PROCESSORS)[number]['name'];

export type NewsKind = 'post' | 'grade' | 'message';

interface KindPlan {
  readonly kind: NewsKind;
  readonly displayname: string;
  /** For those who have not chosen. */
  readonly usual: readonly Processor[];
  /** The school has decided. */
  readonly locked?: readonly Processor[];
}

/** What people are told of, by the part of the site that tells it. */
const COMPONENTS: Readonly<Record<string, readonly KindPlan[]>> = {
  Forums: [{ kind: 'post', displayname: 'Posts in discussions that you follow', usual: ['pushlane'] }],
  Grades: [{ kind: 'grade', displayname: 'A new grade', usual: ['pushlane'], locked: ['email', 'noticeboard'] }],
};
/** These are chosen on a page of their own. */
const MESSAGE_COMPONENTS: typeof COMPONENTS = {
  Messages: [{ kind: 'message', displayname: 'Somebody writes to you', usual: ['pushlane'], locked: ['noticeboard'] }],
};
/**
 * Both tables together, so that sending news and checking a choice work for either page.
 */
const KINDS = Object.values({ ...COMPONENTS, ...MESSAGE_COMPONENTS }).flat();

const DISABLE_ALL = 'disableall';
const BLOCK_NON_CONTACTS = 'message_blocknoncontacts';
/**
 * Stands for a deliberate choice of nothing; a missing preference means the usual processors
 * instead.
 */
const NONE = 'none';
const STATES = ['loggedin', 'loggedoff'] as const;
type State = (typeof STATES)[number];

export function describePreferences(visitor: Visitor): NotificationPreferences {
  return {
    disableall: isSilent(visitor),
    processors: processorsOf(visitor).map((processor) => ({ ...processor })),
    components: describeComponents(visitor, COMPONENTS),
  };
}

export function describeMessagePreferences(visitor: Visitor): SiteAnswer<'core_message_get_preferences'> {
  return {
    disableall: isSilent(visitor),
    blocknoncontacts: hearsOnlyContacts(visitor),
    components: describeComponents(visitor, MESSAGE_COMPONENTS),
  };
}

export function hearsOnlyContacts(visitor: Visitor): boolean {
  return preferenceOf(visitor, BLOCK_NON_CONTACTS) === '1';
}

/** How the user hears of it now. */
export function processorsFor(visitor: Visitor, wanted: NewsKind, isOnline: boolean): readonly string[] {
  const plan = KINDS.find(({ kind }) => kind === wanted)!;
  // Silence comes before all else, even before processors that the school has locked.
  return isSilent(visitor) ? [] : chosen(visitor, plan, isOnline ? 'loggedin' : 'loggedoff');
}

/** All of them, or none when one is refused. */
export function updatePreferences(
  visitor: Visitor,
  wanted: readonly Omit<Preference, 'userid'>[],
  disableAll?: boolean,
): void {
  // All checks run before the first change, since a refusal throws and must leave the old
  // preferences whole.
  wanted.forEach((preference) => checkPreference(visitor, preference));
  // An undefined `disableAll` leaves the stored value as it is. This is the one way to set it, as
  // `checkPreference` refuses that name among the wanted ones.
  const changes = [...wanted, ...(disableAll === undefined ? [] : [{ name: DISABLE_ALL, value: String(disableAll) }])];
  const { records } = visitor.site;
  const userid = visitor.account.id;
  const isReplaced = (old: Preference) => old.userid === userid && changes.some(({ name }) => name === old.name);
  // Entries of other users and those not mentioned are kept; one that is set again is replaced,
  // not doubled.
  records.preferences = [
    ...records.preferences.filter((old) => !isReplaced(old)),
    ...changes.map(({ name, value }) => ({ userid, name, value })),
  ];
}

export function preferenceOf({ site, account }: Visitor, name: string): string | undefined {
  return site.records.preferences.find((own) => own.userid === account.id && own.name === name)?.value;
}

function describeComponents(visitor: Visitor, components: typeof COMPONENTS): NotificationComponent[] {
  return Object.entries(components).map(([displayname, plans]) => ({
    displayname,
    notifications: plans.map((plan) => ({
      displayname: plan.displayname,
      preferencekey: keyOf(plan),
      processors: processorsOf(visitor).map(({ name, displayname: label }) => {
        // The `name` in this object is the state, not the processor.
        const describe = (state: State) => ({ name: state, checked: chosen(visitor, plan, state).includes(name) });
        return {
          name,
          displayname: label,
          locked: plan.locked?.includes(name) ?? false,
          loggedin: describe('loggedin'),
          loggedoff: describe('loggedoff'),
        };
      }),
    })),
  }));
}

function checkPreference(visitor: Visitor, { name, value }: Omit<Preference, 'userid'>): void {
  if (name === BLOCK_NON_CONTACTS && /^[01]$/.test(value)) {
    return;
  }
  // Every pair of kind and state, because the only valid names are those built from one, such as
  // `news_grade_loggedoff`.
  const choices = KINDS.flatMap((plan) => STATES.map((state) => ({ plan, state })));
  const choice = choices.find(({ plan, state }) => name === `${keyOf(plan)}_${state}`);
  const names = split(value);
  // A processor that this user is not offered is refused like one that does not exist.
  if (!choice || !names.every((own) => processorsOf(visitor).some((processor) => processor.name === own))) {
    refuse('invalidvalue', 'There is no such choice.');
  }
  const { plan, state } = choice;
  const before = chosen(visitor, plan, state);
  // Only a change to a locked processor is refused, so a page may send back the whole list. For
  // grades, going from `pushlane` to `none` is allowed, while `pushlane,email` is not, since it
  // would switch the locked `email` on.
  if (plan.locked?.some((processor) => names.includes(processor) !== before.includes(processor))) {
    refuse('nopermission', 'The school has decided this for everybody.');
  }
}

/** One of them comes with a plug-in. */
function processorsOf(visitor: Visitor): readonly (typeof PROCESSORS)[number][] {
  // The screen in the hall is offered only to users for whom `triesPlugins` holds.
  return PROCESSORS.filter(({ name }) => name !== 'noticeboard' || triesPlugins(visitor));
}

function chosen(visitor: Visitor, plan: KindPlan, state: State): readonly string[] {
  const value = preferenceOf(visitor, `${keyOf(plan)}_${state}`);
  // A stored choice replaces the usual processors entirely; the two are not merged.
  return value === undefined ? plan.usual : split(value);
}

function split(value: string): string[] {
  return value === NONE ? [] : value.split(',');
}

function isSilent(visitor: Visitor): boolean {
  return preferenceOf(visitor, DISABLE_ALL) === 'true';
}

function keyOf({ kind }: KindPlan): string {
  // Stored preferences are found by this text, so changing it would cut users off from what they
  // have chosen.
  return `news_${kind}`;
}
