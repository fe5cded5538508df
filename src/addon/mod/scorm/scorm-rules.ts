import type { Sco, Scorm, ScormElements } from '@contract/scorm';
import type { AddonModScormTrack } from './runtime-model';
import type {
  AddonModScormAttempt,
  AddonModScormAttemptCount,
  AddonModScormSnapshot,
  AddonModScormTocEntry,
} from './scorm.records';

export const MODENORMAL = 'normal';
export const MODEBROWSE = 'browse';
/** Goes through a finished attempt, which stays as it is. */
export const MODEREVIEW = 'review';

/** When a part was first opened in an attempt, in seconds. */
export const START_TIME = 'x.start.time';
const STATUS = 'cmi.core.lesson_status';
const SCORE = 'cmi.core.score.raw';
const NOT_ATTEMPTED = 'not attempted';
const DONE = ['passed', 'completed'];
const OVER = [...DONE, 'failed'];
const RESULTS = ['passed', 'failed'];
/** What a package also saves when it is only opened and closed, like a status that is no result. */
const IDLE = [START_TIME, 'cmi.core.total_time', 'cmi.core.exit'];

const ICONS: Readonly<Record<string, readonly [string, string]>> = {
  passed: ['checkmark-circle', 'addon.mod_scorm.passed'],
  completed: ['checkmark-circle', 'addon.mod_scorm.completed'],
  failed: ['close-circle', 'addon.mod_scorm.failed'],
  incomplete: ['contrast', 'addon.mod_scorm.incomplete'],
  browsed: ['eye', 'addon.mod_scorm.browsed'],
};

export interface AddonModScormChoice {
  readonly mode: string;
  readonly newAttempt: boolean;
  /** One that is being played. It goes on when it is finished, too. */
  readonly attempt?: number;
}

export interface AddonModScormPlace {
  readonly attempt: number;
  readonly mode: string;
  /** The attempt begins now. */
  readonly isNew: boolean;
  /** Set when there is a later attempt, which the site will not take. */
  readonly attemptToContinue?: number;
}

type Limits = Pick<Scorm, 'maxattempt' | 'forcenewattempt'>;

/** Both those of the site and those of this device, in order. What this device has of an attempt is newer. */
export function listAttempts({ online, offline }: AddonModScormAttemptCount): AddonModScormAttempt[] {
  const attempts = new Map([...online, ...offline].map((attempt) => [attempt.number, attempt]));
  return [...attempts.values()].sort((one, other) => one.number - other.number);
}

/** One that is not finished can still be played. */
export function countAttemptsLeft({ maxattempt }: Limits, attempts: readonly AddonModScormAttempt[]): number {
  const begun = attempts.at(-1)?.incomplete ? attempts.length - 1 : attempts.length;
  return maxattempt ? Math.max(0, maxattempt - begun) : Infinity;
}

/** An open attempt goes on. After a finished one a new one begins when the user or the site wants it; else it is shown. */
export function determineAttemptAndMode(
  scorm: Limits,
  attempts: readonly AddonModScormAttempt[],
  { mode, newAttempt, attempt: played = 0 }: AddonModScormChoice,
): AddonModScormPlace {
  const latest = attempts.at(-1)?.number ?? 0;
  if (played && played >= latest) {
    return { attempt: played, mode, isNew: played > latest };
  }
  const counted = attempts.filter(({ number }) => !scorm.maxattempt || number <= scorm.maxattempt);
  const last = counted.at(-1);
  const isNew = !last || (!last.incomplete && (newAttempt || scorm.forcenewattempt));
  if (isNew && countAttemptsLeft(scorm, attempts) > 0) {
    return { attempt: latest + 1, mode, isNew: true };
  }
  const attempt = last?.number ?? 1;
  const attemptToContinue = attempt === latest ? undefined : attempt;
  return { attempt, mode: last?.incomplete ? mode : MODEREVIEW, isNew: false, attemptToContinue };
}

/** Whether the user would miss what was saved here of a part, of which the site has these values from elsewhere. */
export function isMissed({ element, value }: AddonModScormTrack, present: ScormElements = {}): boolean {
  const isBegun = value !== NOT_ATTEMPTED;
  const isIdle = element === STATUS && !RESULTS.includes(value) && (!isBegun || OVER.includes(present[STATUS]));
  return !isIdle && !IDLE.includes(element) && value !== present[element];
}

/** What the site will say of an attempt, from what this device has of it. */
export function rateAttempt(
  method: Scorm['grademethod'],
  scos: readonly Sco[],
  snapshot: AddonModScormSnapshot,
): Pick<AddonModScormAttempt, 'grade' | 'incomplete'> {
  const parts: ScormElements[] = scos
    .filter(({ type, launch }) => type === 'sco' && launch)
    .map(({ id }) => snapshot[id] ?? {});
  return {
    grade: method === 'scoes' ? parts.filter((part) => DONE.includes(part[STATUS])).length : addScores(method, parts),
    incomplete: !parts.every((part) => OVER.includes(part[STATUS])),
  };
}

function addScores(method: 'highest' | 'average' | 'sum', parts: readonly ScormElements[]): number {
  const scores = parts.filter((part) => part[SCORE]).map((part) => Number(part[SCORE]));
  if (!scores.length) {
    return -1;
  }
  const sum = scores.reduce((total, score) => total + score, 0);
  const grades = { highest: Math.max(...scores), average: sum / scores.length, sum };
  return Math.round(grades[method] * 100) / 100;
}

/** The contents of one organisation of the package, in order. */
export function makeToc(
  scos: readonly Sco[],
  organization: string,
  snapshot: AddonModScormSnapshot,
): AddonModScormTocEntry[] {
  const statuses = findStatuses(scos, snapshot);
  const own = scos.filter((sco) => sco.organization === organization);
  const levels = new Map<string, number>();
  return own.map(({ id, identifier, parent, title, launch, isvisible, prerequisites, type }) => {
    const level = levels.has(parent) ? levels.get(parent)! + 1 : 0;
    levels.set(identifier, level);
    const prereq = isMet(prerequisites ?? '', statuses);
    const status = snapshot[id]?.[STATUS] ?? '';
    const isSuspended = snapshot[id]?.['cmi.core.exit'] === 'suspend';
    return { id, title, level, launch, prereq, isvisible, type, status, isSuspended };
  });
}

/** What a condition may call each part, by its identifier. A chapter is as far as all that can be opened in it. */
function findStatuses(scos: readonly Sco[], snapshot: AddonModScormSnapshot): ReadonlyMap<string, readonly string[]> {
  const statuses = new Map<string, readonly string[]>();
  const chapters = new Map<string, readonly string[]>();
  for (const { id, identifier, parent, launch, type, isvisible } of scos.toReversed()) {
    const own = launch ? [getStatus(type, snapshot[id])] : [];
    const below = chapters.get(identifier) ?? [];
    statuses.set(identifier, launch && !below.length ? own : joinStatuses([...own, ...below]));
    chapters.set(parent, [...(isvisible ? own : []), ...below, ...(chapters.get(parent) ?? [])]);
  }
  return statuses;
}

/** A plain page says nothing of itself. */
function getStatus(type: Sco['type'], values: ScormElements = {}): string {
  return (type === 'asset' ? values[START_TIME] && 'completed' : values[STATUS]) || NOT_ATTEMPTED;
}

function joinStatuses(statuses: readonly string[]): readonly string[] {
  if (statuses.every((status) => DONE.includes(status))) {
    return DONE;
  }
  if (statuses.every((status) => OVER.includes(status))) {
    return ['failed'];
  }
  return [statuses.every((status) => status === NOT_ATTEMPTED) ? NOT_ATTEMPTED : 'incomplete'];
}

const TOKENS = /"[^"]*"|<>|\d+\s*\*\s*\{|[()},&|~=]|[^\s(){},&|~=<>"]+/g;

/**
 * Such as "S01 & (S02="passed" | ~S03)", where a part by itself stands for one that is done, and "2*{S01,S02,S03}" for any
 * two of these.
 */
function isMet(condition: string, statuses: ReadonlyMap<string, readonly string[]>): boolean {
  const tokens = condition.match(TOKENS) ?? [];
  const readAll = (): boolean => {
    let result = readOne();
    while (tokens[0] === '&' || tokens[0] === '|') {
      const isAnd = tokens.shift() === '&';
      const next = readOne();
      result = isAnd ? result && next : result || next;
    }
    return result;
  };
  const countMet = (): number => {
    const count = Number(readAll());
    return tokens.shift() === ',' ? count + countMet() : count;
  };
  const readOne = (): boolean => {
    const token = tokens.shift() ?? '';
    if (token === '~') {
      return !readOne();
    }
    if (token === '(') {
      const result = readAll();
      tokens.shift();
      return result;
    }
    if (token.endsWith('{')) {
      return countMet() >= parseInt(token);
    }
    const words = statuses.get(token) ?? [NOT_ATTEMPTED];
    if (tokens[0] === '=' || tokens[0] === '<>') {
      const isEqual = tokens.shift() === '=';
      const wanted = (tokens.shift() ?? '').replaceAll('"', '');
      return isEqual === words.includes(wanted);
    }
    return DONE.includes(words[0]);
  };
  return !tokens.length || readAll();
}

/** Icon and translation key. */
export function getScoStatusIcon({ type, status, isSuspended }: AddonModScormTocEntry): readonly [string, string] {
  if (type === 'asset') {
    return ['document-text', 'addon.mod_scorm.asset'];
  }
  if (isSuspended && !OVER.includes(status)) {
    return ['pause-circle', 'addon.mod_scorm.suspended'];
  }
  return ICONS[status] ?? ['ellipse-outline', 'addon.mod_scorm.notattempted'];
}

export function canLaunch({ isvisible, prereq, launch }: AddonModScormTocEntry): boolean {
  return isvisible && prereq && !!launch;
}

/** The first part that is not done yet, else the first one. */
export function getFirstSco(toc: readonly AddonModScormTocEntry[]): AddonModScormTocEntry | undefined {
  const entries = toc.filter(canLaunch);
  return entries.find(({ type, status }) => type === 'sco' && !OVER.includes(status)) ?? entries.at(0);
}

export function getPreviousScoFromToc(
  toc: readonly AddonModScormTocEntry[],
  id: number,
): AddonModScormTocEntry | undefined {
  const place = toc.findIndex((entry) => entry.id === id);
  return toc.slice(0, Math.max(0, place)).findLast(canLaunch);
}

export function getNextScoFromToc(
  toc: readonly AddonModScormTocEntry[],
  id: number,
): AddonModScormTocEntry | undefined {
  const place = toc.findIndex((entry) => entry.id === id);
  return toc.slice(place + 1).find(canLaunch);
}
