/*
 * Runs the SCORM model through its public calls and checks three things: what the calls answer,
 * which error code they leave, and which messages reach the app. Each test opens a model with a
 * few changed data, and the callback collects its messages in an array that the helpers turn into
 * "element=value" texts, with drafts left out where only real saves count. Time is faked, because
 * the model spaces its messages and keeps drafts by timers. The session storage is real and
 * shared, so it is emptied before each test, while some tests open several models on it to play a
 * reload.
 */
import { ERROR_STRINGS, RUNTIME_ELEMENTS } from './runtime-elements';
import {
  type AddonModScormRuntimeData,
  type AddonModScormRuntimeModel,
  type AddonModScormSaved,
  createRuntimeModel,
} from './runtime-model';

/**
 * An empty lesson status becomes "not attempted" when the model starts, and an empty mastery score
 * means that scores do not decide the status.
 */
const FRESH = {
  'cmi.core.student_id': 'lena',
  'cmi.core.lesson_status': '',
  'cmi.core.score.raw': '',
  'cmi.core.total_time': '00:00:00',
  'cmi.suspend_data': '',
  'cmi.comments': '',
  'cmi.student_data.mastery_score': '',
};

/**
 * Points to the messages of the model opened last. An earlier model still listens to window
 * events, but it goes on writing into its own array.
 */
let saved: AddonModScormSaved[];

/** As the content host makes it: from its text alone. */
function open(data: Partial<AddonModScormRuntimeData> = {}): AddonModScormRuntimeModel {
  // An indirect eval runs in the global scope, where the imports and constants of a module are out
  // of reach. If the function came to use one of them, it would fail here as it would on the
  // content host. The outer brackets make its text an expression.
  const create = (0, eval)(`(${createRuntimeModel})`) as typeof createRuntimeModel;
  const messages: AddonModScormSaved[] = [];
  saved = messages;
  const api = create(
    {
      elements: RUNTIME_ELEMENTS,
      errors: ERROR_STRINGS,
      mode: 'normal',
      auto: false,
      autocommit: false,
      userdata: {},
      visit: 'first',
      longestValue: 65_536,
      room: 2 ** 20,
      ...data,
      defaultdata: { ...FRESH, ...data.defaultdata },
    },
    (message) => messages.push(message),
  );
  // Done here so that a test can read and write at once. A further LMSInitialize therefore fails
  // with 101 until LMSFinish was called.
  api.LMSInitialize('');
  return api;
}

const list = (messages: readonly AddonModScormSaved[]) =>
  messages.flatMap((message) => message.tracks.map(({ element, value }) => `${element}=${value}`));
/**
 * Reads the array at the time of the call, so it follows a newer open() and an emptied array.
 */
const tracks = () => list(saved.filter(({ isDraft }) => !isDraft));

// All models opened with the visit "first" share one storage key. Without the clearing, a test
// would begin with the last words of the one before.
beforeEach(() => {
  vi.useFakeTimers();
  sessionStorage.clear();
});
afterEach(() => void vi.useRealTimers());

// A "_children" or "_count" that is not in the map gives 202 or 203 only if the name before it is
// known, otherwise 201. A literal "n" in place of an index is refused too.
test.each<[name: string, value: string, code: string]>([
  ['cmi.core.student_id', 'lena', '0'],
  ['cmi.core.lesson_status', 'not attempted', '0'],
  ['cmi.core.credit', 'credit', '0'],
  ['cmi._version', '3.4', '0'],
  ['cmi.objectives._count', '0', '0'],
  ['cmi.core.session_time', '', '404'],
  ['cmi.core.student_id._children', '', '202'],
  ['cmi.core.student_id._count', '', '203'],
  ['cmi.nothing._children', '', '201'],
  ['cmi.objectives.n.id', '', '201'],
  ['', '', '201'],
])('reading "%s" gives "%s" with the code %s', (name, value, code) => {
  const api = open();
  // The value must be read first, since it is this call that sets the code.
  expect([api.LMSGetValue(name), api.LMSGetLastError()]).toEqual([value, code]);
});

// Scores are stored as numbers, so "080" reads back as 80 and an empty text as 0.
// "cmi.objectives.1.id" fails because the count is still 0 and only index 0 may come next.
test.each<[name: string, value: string, code: string, readBack: string]>([
  ['cmi.core.lesson_status', 'passed', '0', 'passed'],
  ['cmi.core.lesson_status', 'not attempted', '405', 'not attempted'],
  ['cmi.objectives.0.status', 'not attempted', '0', 'not attempted'],
  ['cmi.core.score.raw', '101', '405', ''],
  ['cmi.core.score.raw', '080', '0', '80'],
  ['cmi.core.score.raw', '', '0', '0'],
  ['cmi.core.score.raw', '12x3', '405', ''],
  ['cmi.core.lesson_location', 'x'.repeat(256), '405', ''],
  ['cmi.core.student_id', 'samir', '403', 'lena'],
  ['cmi._version', '4', '402', '3.4'],
  ['cmi.objectives._count', '4', '402', '0'],
  ['cmi.objectives.1.id', 'late', '201', ''],
  ['cmi.nothing', '1', '201', ''],
])('writing "%s" as "%s" ends with the code %s', (name, value, code, readBack) => {
  const api = open();
  expect([api.LMSSetValue(name, value), api.LMSGetLastError()]).toEqual([String(code === '0'), code]);
  expect(api.LMSGetValue(name)).toBe(readBack);
});

test('entries are added one after the other, with all that belongs to them', () => {
  const api = open();
  api.LMSSetValue('cmi.interactions.0.id', 'question');
  api.LMSSetValue('cmi.interactions.0.correct_responses.0.pattern', 'frog');
  // The form with an underscore, in which tracks are stored, reaches the same entry as
  // "cmi.objectives.0.id".
  api.LMSSetValue('cmi.objectives_0.id', 'frogs');
  const read = (name: string) => api.LMSGetValue(name);
  expect(['cmi.interactions._count', 'cmi.interactions.0.correct_responses._count'].map(read)).toEqual(['1', '1']);
  expect(['cmi.interactions.0.objectives._count', 'cmi.objectives.0.score._children'].map(read)).toEqual([
    '0',
    'raw,min,max',
  ]);
});

test('stored entries are counted in whatever order they come', () => {
  // Index 10 comes when the count is 2 and lifts it to 11, then 11 lifts it to 12, and the late 2
  // leaves it there. Only stored data may leave such gaps.
  const userdata = Object.fromEntries([0, 1, 10, 11, 2].map((index) => [`cmi.interactions_${index}.id`, `q${index}`]));
  expect(open({ userdata }).LMSGetValue('cmi.interactions._count')).toBe('12');
});

test('nothing works before the beginning and after the end, and errors stay until the next call', () => {
  const api = open();
  // Asks for the code twice, because reading it must not reset it.
  expect([api.LMSInitialize(''), api.LMSGetLastError(), api.LMSGetLastError()]).toEqual(['false', '101', '101']);
  expect([api.LMSCommit('now'), api.LMSGetDiagnostic(''), api.LMSGetErrorString('201')]).toEqual([
    'false',
    '201',
    'Invalid argument error',
  ]);
  expect(api.LMSFinish('')).toBe('true');
  expect([api.LMSSetValue('cmi.suspend_data', 'x'), api.LMSGetLastError()]).toEqual(['false', '301']);
  expect([api.LMSFinish(''), api.LMSCommit(''), api.LMSGetValue('cmi._version')]).toEqual(['false', 'false', '']);
});

test.each<[string, Partial<AddonModScormRuntimeData>, score: string, status: string]>([
  ['without scores', {}, '', 'completed'],
  ['below the mastery score', { defaultdata: { 'cmi.student_data.mastery_score': '80' } }, '70', 'failed'],
  ['with the mastery score', { defaultdata: { 'cmi.student_data.mastery_score': '80' } }, '80', 'passed'],
  ['that was only browsed', { mode: 'browse' }, '', 'browsed'],
])('a part %s ends with its status', (_, data, score, status) => {
  const api = open(data);
  // An empty score means no call at all, as setting "" would store a score of 0.
  if (score) {
    api.LMSSetValue('cmi.core.score.raw', score);
  }
  api.LMSFinish('');
  expect(tracks()).toContain(`cmi.core.lesson_status=${status}`);
});

test('only what has changed is saved, and times add up over several visits', () => {
  // 59.50 seconds and the 0.5 set below are 5950 + 50 = 6000 hundredths, which gives 00:01:00
  // without a fraction.
  const api = open({ defaultdata: { 'cmi.core.total_time': '00:00:59.50', 'cmi.core.lesson_status': 'incomplete' } });
  api.LMSSetValue('cmi.comments', 'Frogs ');
  api.LMSSetValue('cmi.comments', 'and newts');
  api.LMSSetValue('cmi.objectives.0.id', 'pond');
  api.LMSSetValue('cmi.core.session_time', '0000:00:00.5');
  api.LMSCommit('');
  expect(tracks()).toEqual(expect.arrayContaining(['cmi.comments=Frogs and newts', 'cmi.objectives_0.id=pond']));
  saved.length = 0;
  // Passes the pause of 50 milliseconds. Within it, the next commit would wait and the array would
  // still be empty.
  vi.advanceTimersByTime(100);
  api.LMSCommit('');
  expect(saved).toEqual([{ tracks: [], launch: undefined }]);
  vi.advanceTimersByTime(100);
  api.LMSFinish('');
  expect(tracks()).toContain('cmi.core.total_time=00:01:00');
  // LMSFinish has set the session time back to zero and kept the total, so the second visit adds
  // 100:00:02 to 00:01:00.
  api.LMSInitialize('');
  api.LMSSetValue('cmi.core.session_time', '100:00:02');
  api.LMSFinish('');
  vi.advanceTimersByTime(100);
  expect(tracks().at(-1)).toBe('cmi.core.total_time=100:01:02');
});

// A total that cannot be read counts as zero, and a single digit after the seconds means tenths:
// ",5" becomes ".50".
test.each([
  ['00:01:00', '00:01:30,5', '00:02:30.50'],
  ['00:00:00', '0001:00:10x25', '01:00:10.25'],
  ['NaN:NaN:NaN', '00:00:10.5', '00:00:10.50'],
  ['', '00:00:10', '00:00:10'],
])('a total of "%s" and a visit of "%s" are %s', (before, visit, total) => {
  const api = open({ defaultdata: { 'cmi.core.total_time': before } });
  expect(api.LMSSetValue('cmi.core.session_time', visit)).toBe('true');
  api.LMSFinish('');
  expect(tracks()).toContain(`cmi.core.total_time=${total}`);
});

test.each<[event: string, auto: boolean, launch: string | undefined]>([
  ['previous', true, 'previous'],
  ['continue', false, 'next'],
  ['', true, 'next'],
  ['', false, undefined],
])('the end with the request "%s" leads on', (event, auto, launch) => {
  const api = open({ auto });
  if (event) {
    api.LMSSetValue('nav.event', event);
  }
  api.LMSFinish('');
  expect(saved.at(-1)!.launch).toBe(launch);
});

test('a package that saves all the time sends few messages, and loses nothing when it goes', () => {
  const api = open();
  // The faked clock stands still in this loop. The first commit is sent at once, and the others
  // overwrite one waiting value until the page goes.
  for (let count = 0; count < 5000; count++) {
    api.LMSSetValue('cmi.suspend_data', count);
    api.LMSCommit('');
  }
  api.LMSSetValue('cmi.suspend_data', 'last');
  dispatchEvent(new Event('pagehide'));
  expect(saved.length).toBeLessThan(5);
  expect(tracks().length).toBeLessThan(10);
  expect(tracks().at(-1)).toBe('cmi.suspend_data=last');
});

test.each([
  ['is reloaded or closed', () => dispatchEvent(new Event('beforeunload'))],
  ['goes out of sight, and may be ended there', () => document.dispatchEvent(new Event('visibilitychange'))],
])('what a package has not saved yet is kept when the app %s', (_, end) => {
  const api = open();
  // Starts the pause, so the value set next could only get out in time because leaving skips it.
  api.LMSCommit('');
  api.LMSSetValue('cmi.suspend_data', 'page 7');
  end();
  expect(tracks()).toContain('cmi.suspend_data=page 7');
});

test('what a package says in its last moment is there after a reload, and nowhere else', () => {
  const api = open({ defaultdata: { 'cmi.core.total_time': '00:01:00' } });
  // For a second after this event, values are told as soon as they are set, and each message is
  // also written to the session storage.
  dispatchEvent(new Event('pagehide'));
  api.LMSSetValue('cmi.core.exit', 'suspend');
  api.LMSSetValue('cmi.suspend_data', 'page 7');
  api.LMSSetValue('cmi.objectives.0.id', 'pond');
  api.LMSSetValue('cmi.core.session_time', '00:00:05');
  api.LMSFinish('');
  // A copy, because the next model takes the stored words and removes them. It is put back below
  // to show that another visit does not read them.
  const left = { ...sessionStorage };
  // The calls can be passed on as bare functions since they keep their state in a closure and do
  // not use "this".
  const read = (model: AddonModScormRuntimeModel) =>
    ['cmi.suspend_data', 'cmi.objectives.0.id', 'cmi.core.entry', 'cmi.core.total_time'].map(model.LMSGetValue);

  expect(read(open())).toEqual(['page 7', 'pond', 'resume', '00:01:05']);
  expect(tracks()).toEqual(expect.arrayContaining(['cmi.suspend_data=page 7', 'cmi.core.total_time=00:01:05']));
  Object.assign(sessionStorage, left);
  expect(read(open({ visit: 'second' }))).toEqual(['', '', '', '00:00:00']);
  vi.advanceTimersByTime(1000);
  expect(sessionStorage).toHaveLength(0);
});

test('what a package has set and not saved is kept a moment later, until it saves something else', () => {
  const api = open({ defaultdata: { 'cmi.suspend_data': 'page 1' } });
  api.LMSSetValue('cmi.suspend_data', 'page 7');
  vi.advanceTimersByTime(1000);
  expect([list(saved).includes('cmi.suspend_data=page 7'), tracks()]).toEqual([true, []]);
  // This is the value that was saved last, so a comparison alone would find no change. It is sent
  // because the name was drafted in between.
  api.LMSSetValue('cmi.suspend_data', 'page 1');
  api.LMSCommit('');
  expect(tracks()).toContain('cmi.suspend_data=page 1');
});

test('a package that saves without end is told when there is no more room, and what it has saved can still change', () => {
  const api = open();
  const set = (name: string, value: string) => [api.LMSSetValue(name, value), api.LMSGetLastError()];
  for (let index = 0; index < 500; index++) {
    set(`cmi.interactions.${index}.id`, `question-${index}`);
    expect(set(`cmi.interactions.${index}.student_response`, 'frog '.repeat(50))).toEqual(['true', '0']);
  }
  let index = 500;
  // Each round adds at least 255 letters to a room of 1,048,576, so it can succeed at most 4,112
  // times, and the index stays below 5000.
  while (set(`cmi.interactions.${index}.student_response`, 'x'.repeat(255))[0] === 'true') {
    index++;
  }
  expect(api.LMSGetLastError()).toBe('101');
  expect(index).toBeLessThan(5000);
  // As long as the 250 letters it replaces, so nothing grows and the full room does not matter.
  expect(set('cmi.interactions.0.student_response', 'y'.repeat(250))).toEqual(['true', '0']);
  expect(set('cmi.interactions.0.result', `1.${'0'.repeat(70_000)}`)).toEqual(['false', '101']);
  api.LMSCommit('');
  expect(tracks().join('').length).toBeLessThan(2 ** 20 + 2 ** 16);
  expect(tracks()).toContain(`cmi.interactions_0.student_response=${'y'.repeat(250)}`);
});

test('a package that never saves is saved a minute after its first value', () => {
  const api = open({ autocommit: true });
  api.LMSSetValue('cmi.suspend_data', 'one');
  vi.advanceTimersByTime(59_000);
  // Must not start the minute again: the save comes 60 seconds after "one" and carries the newer
  // value.
  api.LMSSetValue('cmi.suspend_data', 'two');
  expect(tracks()).toEqual([]);
  vi.advanceTimersByTime(1000);
  expect(tracks()).toContain('cmi.suspend_data=two');
});
