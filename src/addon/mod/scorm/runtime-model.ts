import type { ScormElements } from '@contract/scorm';
import type { AddonModScormElements } from './runtime-elements';

export interface AddonModScormTrack {
  /** With an underscore before each index, as in "cmi.objectives_0.id". */
  readonly element: string;
  readonly value: string;
}

/** What the part of a package begins with. */
export interface AddonModScormRuntimeData {
  readonly elements: AddonModScormElements;
  readonly errors: Readonly<Record<string, string>>;
  readonly mode: string;
  /** Whether the next part follows by itself. */
  readonly auto: boolean;
  readonly autocommit: boolean;
  readonly defaultdata: ScormElements;
  readonly userdata: ScormElements;
  /** Names this visit to the part, which goes on after a reload. */
  readonly visit: string;
  /** Letters of a value, and of all names and values together. */
  readonly longestValue: number;
  readonly room: number;
}

/** What the package has saved, and where it wants to go. */
export interface AddonModScormSaved {
  readonly tracks: readonly AddonModScormTrack[];
  readonly launch?: 'next' | 'previous';
  /** Whether it has only set them. They come again when it saves. */
  readonly isDraft?: boolean;
}

/** The eight calls of the SCORM 1.2 run-time interface. */
export interface AddonModScormRuntimeModel {
  LMSInitialize(argument: string): string;
  LMSFinish(argument: string): string;
  LMSGetValue(name: string): string;
  LMSSetValue(name: string, value: unknown): string;
  LMSCommit(argument: string): string;
  LMSGetLastError(): string;
  LMSGetErrorString(code: string): string;
  LMSGetDiagnostic(code: string): string;
}

/**
 * The object `API` that a package looks for in the windows above it. It answers from memory, and the app keeps what is
 * saved. Runs on the content host, so it uses nothing outside itself.
 */
export const createRuntimeModel = (
  {
    elements,
    errors,
    mode,
    auto,
    autocommit,
    defaultdata,
    userdata,
    visit,
    longestValue,
    room,
  }: AddonModScormRuntimeData,
  send: (saved: AddonModScormSaved) => void,
): AddonModScormRuntimeModel => {
  /** Milliseconds. A package may save thousands of times in a second. */
  const PAUSE = 50;
  const LEAVING = 1000;
  const KEEP_DRAFT = 1000;
  const STORED = 1000;
  const AUTO_COMMIT = 60_000;
  const CMI_INDEX = /[._](\d+)./g;
  const STATUS = 'cmi.core.lesson_status';
  const SESSION_TIME = 'cmi.core.session_time';
  const TOTAL_TIME = 'cmi.core.total_time';
  const LAST_WORDS = 'AddonModScorm ';

  /** What the app was told a moment ago. It may have ended before that was stored: a reload finds it here. */
  let lastWords: Record<string, string> = JSON.parse(sessionStorage.getItem(LAST_WORDS + visit) ?? '{}');
  let forgetting: ReturnType<typeof setTimeout> | undefined;

  const forget = () => {
    lastWords = {};
    const names = Object.keys(sessionStorage).filter((name) => name.startsWith(LAST_WORDS));
    names.forEach((name) => sessionStorage.removeItem(name));
  };

  const tell = (saved: AddonModScormSaved) => {
    send(saved);
    saved.tracks.forEach(({ element, value }) => (lastWords[element] = value));
    clearTimeout(forgetting);
    forgetting = setTimeout(forget, STORED);
    try {
      sessionStorage.setItem(LAST_WORDS + visit, JSON.stringify(lastWords));
    } catch {
      // Packages can fill it.
    }
  };

  /** The app has read the rest without them. */
  const takeLastWords = () => {
    const tracks = Object.entries(lastWords).map(([element, value]) => ({ element, value }));
    forget();
    for (const { element, value } of tracks) {
      userdata[element] = value;
      if (element in defaultdata) {
        defaultdata[element] = value;
      }
    }
    if (tracks.length) {
      defaultdata['cmi.core.entry'] = userdata['cmi.core.exit'] === 'suspend' ? 'resume' : '';
      tell({ tracks });
    }
  };

  let initialized = false;
  let errorCode = '0';
  let timeout: ReturnType<typeof setTimeout> | undefined;
  let keeping: ReturnType<typeof setTimeout> | undefined;
  const current = new Map<string, string | number>();
  /** What was saved last, by the name in `current`. */
  const kept = new Map<string, string | number>();
  /** The names of what was only set, and was kept as a draft. */
  const drafted = new Set<string>();

  const getEl = (name: string) => current.get(name) ?? '';
  const findElement = (name: string) =>
    name.includes('.n.') ? undefined : elements.get(name.replace(CMI_INDEX, '.n.'));
  const answer = (code: string) => {
    errorCode = code;
    return String(code === '0');
  };
  const setMissing = (name: string, value: string | number) => {
    if (!current.has(name)) {
      current.set(name, value);
    }
  };

  /** An entry that exists or is the next one: there may be no gap. */
  const openEntries = (name: string, mayLeaveGaps: boolean): boolean => {
    const parts = name.split('.');
    for (let place = 1; place < parts.length - 1; place++) {
      if (/^\d+$/.test(parts[place + 1])) {
        const count = `${parts.slice(0, place + 1).join('.')}._count`;
        const index = Number(parts[place + 1]);
        setMissing(count, 0);
        if (index === Number(current.get(count)) || (mayLeaveGaps && index > Number(current.get(count)))) {
          current.set(count, index + 1);
        }
        if (index > Number(current.get(count))) {
          return false;
        }
      }
    }
    return true;
  };

  const init = () => {
    const findFirst = (name: string) => elements.get(name)?.defaultvalue ?? defaultdata[name];
    for (const name of new Set([...elements.keys(), ...Object.keys(defaultdata)])) {
      const value = findFirst(name);
      if (!name.includes('.n.') && value !== undefined) {
        current.set(name, elements.has(name) ? value : (userdata[name] ?? ''));
        kept.set(name, value);
      }
    }
    for (const [name, value] of Object.entries(userdata)) {
      const pointed = name.replace(CMI_INDEX, '.$1.');
      if (pointed !== name) {
        current.set(pointed, value);
        openEntries(pointed, true);
      }
    }
    if (current.get(STATUS) === '') {
      current.set(STATUS, 'not attempted');
    }
    current.set('cmi.core.credit', mode === 'normal' ? 'credit' : 'no-credit');
    current.set('cmi.core.lesson_mode', mode);
  };

  /** In hundredths of a second, before which any sign may stand. What is no time is none. */
  const readTime = (time: string) => {
    const [, hours = 0, minutes = 0, seconds = 0, part = ''] = /^(\d+):(\d+):(\d\d?)(?:.(\d*))?$/.exec(time) ?? [];
    const whole = Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds);
    return whole * 100 + Number(part.padEnd(2, '0').slice(0, 2));
  };

  const totalTime = () => {
    const sum = readTime(String(getEl(TOTAL_TIME))) + readTime(String(getEl(SESSION_TIME)));
    const write = (value: number) => String(Math.floor(value)).padStart(2, '0');
    const time = [write(sum / 360_000), write((sum / 6000) % 60), write((sum / 100) % 60)].join(':');
    return sum % 100 ? `${time}.${write(sum % 100)}` : time;
  };

  /** The last value of each element. */
  const waiting = new Map<string, AddonModScormTrack>();
  let launch: AddonModScormSaved['launch'];
  let pause: ReturnType<typeof setTimeout> | undefined;
  let isLeaving = false;

  const sendWaiting = () => {
    tell({ tracks: [...waiting.values()], launch });
    waiting.clear();
    launch = undefined;
  };

  const save = (tracks: readonly AddonModScormTrack[], direction?: AddonModScormSaved['launch']) => {
    tracks.forEach((track) => waiting.set(track.element, track));
    launch = direction ?? launch;
    if (isLeaving) {
      sendWaiting();
    } else if (pause === undefined) {
      sendWaiting();
      pause = setTimeout(() => {
        pause = undefined;
        if (waiting.size || launch) {
          sendWaiting();
        }
      }, PAUSE);
    }
  };

  const collectData = (isDraft = false): AddonModScormTrack[] => {
    const tracks: AddonModScormTrack[] = [];
    for (const [name, value] of current) {
      const general = name.replace(CMI_INDEX, '.n.');
      const element = elements.get(general);
      const before = kept.get(name) ?? (general === name ? undefined : element?.defaultvalue);
      const isOwn = name.startsWith('cmi') && name !== SESSION_TIME && element && element.mod !== 'r';
      if (isOwn && (before !== value || drafted.has(name))) {
        tracks.push({ element: name.replace(CMI_INDEX, '_$1.'), value: String(value) });
        if (isDraft) {
          drafted.add(name);
        } else {
          drafted.delete(name);
          kept.set(name, value);
        }
      }
    }
    return tracks;
  };

  /** The app can end at any moment, and nobody hears of the last one. */
  const keepDraft = () => {
    keeping = undefined;
    if (waiting.size) {
      sendWaiting();
    }
    const tracks = collectData(true);
    if (tracks.length) {
      tell({ tracks, isDraft: true });
    }
  };

  const settleStatus = () => {
    if (getEl(STATUS) === 'not attempted') {
      current.set(STATUS, mode === 'browse' && !kept.get(STATUS) ? 'browsed' : 'completed');
    }
    const mastery = getEl('cmi.student_data.mastery_score');
    const score = getEl('cmi.core.score.raw');
    if (mode === 'normal' && mastery !== '' && score !== '') {
      current.set(STATUS, Number(score) >= Number(mastery) ? 'passed' : 'failed');
    }
  };

  const LMSCommit = (argument: string) => {
    clearTimeout(timeout);
    timeout = undefined;
    if (argument) {
      return answer('201');
    }
    if (!initialized) {
      return answer('301');
    }
    save(collectData());
    return answer('0');
  };

  const LMSFinish = (argument: string) => {
    if (argument) {
      return answer('201');
    }
    if (!initialized) {
      return answer('301');
    }
    initialized = false;
    settleStatus();
    const time = totalTime();
    const event = getEl('nav.event');
    const next = event === 'continue' || (!event && auto) ? 'next' : undefined;
    save([...collectData(), { element: TOTAL_TIME, value: time }], event === 'previous' ? 'previous' : next);
    current.set(TOTAL_TIME, time);
    current.set(SESSION_TIME, '00:00:00');
    return answer('0');
  };

  const LMSGetValue = (name: string) => {
    const fail = (code: string) => {
      errorCode = code;
      return '';
    };
    if (!initialized) {
      return fail('301');
    }
    const element = findElement(String(name));
    if (element) {
      errorCode = element.mod === 'w' ? '404' : '0';
      return element.mod === 'w' ? '' : String(getEl(name));
    }
    const [, parent, ending] = /^(.*)\._(children|count)$/.exec(name) ?? [];
    return fail(!parent || !findElement(parent) ? '201' : ending === 'children' ? '202' : '203');
  };

  /** Letters of all names and values. */
  let size = 0;

  /** What every objective and every interaction has from its first value on. */
  const addEntry = (name: string) => {
    const [, entry, kind] = /^(cmi\.(objectives|interactions)\.\d+)\./.exec(name) ?? [];
    if (kind === 'objectives') {
      setMissing(`${entry}.score._children`, elements.get('cmi.core.score._children')!.defaultvalue!);
      ['raw', 'min', 'max'].forEach((part) => setMissing(`${entry}.score.${part}`, ''));
    } else if (kind) {
      setMissing(`${entry}.objectives._count`, 0);
      setMissing(`${entry}.correct_responses._count`, 0);
    }
  };

  const LMSSetValue = (name: string, value: unknown) => {
    const element = findElement(String(name));
    if (!initialized) {
      return answer('301');
    }
    if (!element?.format) {
      return answer(element?.writeerror ?? '201');
    }
    const text = String(value);
    if (!element.format.test(text)) {
      return answer(element.writeerror);
    }
    const pointed = name.replace(CMI_INDEX, '.$1.');
    const next = element.range ? Number(text) : (name === 'cmi.comments' ? getEl(name) : '') + text;
    const { length } = String(next);
    const growth = length - String(getEl(pointed)).length + (current.has(pointed) ? 0 : pointed.length);
    if (length > longestValue || (growth > 0 && size + growth > room)) {
      return answer('101');
    }
    addEntry(pointed);
    if (!openEntries(pointed, false)) {
      return answer('201');
    }
    keeping ??= setTimeout(keepDraft, KEEP_DRAFT);
    if (autocommit) {
      timeout ??= setTimeout(() => LMSCommit(''), AUTO_COMMIT);
    }
    if (element.range) {
      const [lowest, highest] = element.range;
      if (!(Number(text) >= lowest && Number(text) <= highest)) {
        return answer(element.writeerror);
      }
    }
    current.set(pointed, next);
    size += growth;
    if (isLeaving) {
      keepDraft();
    }
    return answer('0');
  };

  /** The package may save its last values right after this. It may stay, too. */
  const leave = () => {
    isLeaving = true;
    setTimeout(() => (isLeaving = false), LEAVING);
    if (initialized) {
      LMSCommit('');
    }
    if (waiting.size) {
      sendWaiting();
    }
  };

  takeLastWords();
  init();
  current.forEach((value, name) => (size += name.length + String(value).length));
  addEventListener('pagehide', leave);
  // When the app itself ends, it hears nothing more in its last moment.
  addEventListener('beforeunload', leave);
  document.addEventListener('visibilitychange', leave);

  return {
    LMSInitialize(argument) {
      if (argument) {
        return answer('201');
      }
      if (initialized) {
        return answer('101');
      }
      initialized = true;
      return answer('0');
    },
    LMSFinish,
    LMSGetValue,
    LMSSetValue,
    LMSCommit,
    LMSGetLastError: () => errorCode,
    LMSGetErrorString: (code) => errors[code] ?? '',
    LMSGetDiagnostic: (code) => code || errorCode,
  };
};
