/*
 * Plays a lesson against a test site, with and without a network, and compares what both ways
 * leave behind. Each test starts from a fresh app, whose site is held in server; tests read its
 * records directly and cut the network by setting server.reached to false. The play helper takes a
 * list of moves through the real services, from starting a retake to ending it. The other tests
 * cover who sees which retakes in a report, a download that works offline, a locked lesson, and
 * the move of older tables.
 */
import { TestBed } from '@angular/core/testing';
import type { LessonReport } from '@contract/lesson';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreConstants } from '@core/services/constants';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreLegacyTables } from '@core/update/legacy-tables.service';
import { type LegacyRecord, LegacyStores } from '@platform/legacy-stores';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import type { StoredLesson, StoredRetake } from '@site/features/lesson/records';
import { CHLOE, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { AddonModLessonHelperProvider } from './lesson-helper.service';
import { AddonModLessonOfflineProvider } from './lesson-offline.service';
import { AddonModLessonSite } from './lesson-site.service';
import { AddonModLessonSyncProvider } from './lesson-sync.service';
import { lessonFeature } from './lesson.feature';
import type { AddonModLessonEolData } from './lesson.records';
import { AddonModLessonProvider } from './lesson.service';
import { PASSWORD_TABLE } from './lesson.tables';
import { LESSON_MIGRATIONS } from './lesson.upgrade';

const BIOLOGY = 2;
const WALK = 'Which way around the pond?';
const LOCKED = 'The locked reading room';

/** Page, what is typed or chosen there, and which of the buttons afterwards leads on. */
type Move = readonly [title: string, given: string | readonly string[], button?: number];

const FEATURES = [courseFeature, lessonFeature, filepoolFeature, userFeature];

let server: TestSite;
let siteId: string;

// Runs before each test, so retakes written by one do not show in the next. The report test counts
// on this: it expects none for LENA, under whose id the first test records its retakes.
beforeEach(async () => {
  const app = await startApp(FEATURES);
  // The parentheses are needed, since a statement that begins with a brace would be read as a
  // block.
  ({ server } = app);
  siteId = app.site.getId();
});

/**
 * Goes from the name of a course module to its lesson, whose id is the module's instance. An
 * unknown name gives undefined despite the assertion, so callers fail as soon as they read a field
 * of it.
 */
function lessonOf(name: string): StoredLesson {
  const { modules, lessons } = server.state.records;
  return lessons.find(({ id }) => modules.some((module) => module.name === name && module.instance === id))!;
}

/**
 * Looks only at LENA's retakes, as the site's records hold those of other learners too. It reads
 * them anew at each call, so it can be asked before and after a sync.
 */
function retakes(): StoredRetake[] {
  const { id } = lessonOf(WALK);
  return server.state.records.lessonRetakes.filter(({ instance, userid }) => instance === id && userid === LENA);
}

/** Goes through the lesson as its player does. */
async function play(moves: readonly Move[]): Promise<AddonModLessonEolData> {
  const lessons = TestBed.inject(AddonModLessonProvider);
  const helper = TestBed.inject(AddonModLessonHelperProvider);
  const { id, pages } = lessonOf(WALK);
  const lesson = await lessons.fetchLessonInCourse(BIOLOGY, id);
  await lessons.fetchAccessSummary(lesson);
  const start = await lessons.startRetake(lesson, { review: false }, siteId);
  const state = { finished: false, outoftime: false, timemodified: start.starttime };
  // Identifies the retake in each later call: page, answer and end all receive this same row, so
  // they count towards the retake that was just started.
  const row = { lessonid: id, retake: start.retake, courseid: BIOLOGY, name: lesson.name, ...state };
  let pageid = start.pageid;
  for (const [title, given, button = 0] of moves) {
    // Compares titles before anything is answered, so a wrong jump fails at the move where it
    // shows and not at the end of the list.
    expect(pages.find((page) => page.id === pageid)?.title).toBe(title);
    const view = await lessons.fetchPageForRetake(row, pageid, false, siteId);
    const found = helper.getQuestionFromPageData(view);
    const buttons = helper.getPageButtonsFromHtml(view.pagecontent);
    // A page without a question has no form to fill; there the move names the button to press.
    if (found) {
      const names = Object.keys(found.form.controls);
      const { question, form } = found;
      // With a list in given, an option must match a whole entry, markup included, as in 'A
      // <em>common frog</em>'. Questions without options give an empty list here.
      const chosen = question.options?.filter(({ text }) => given.includes(text)) ?? [];
      if (question.multi) {
        // Each option has a control of its own, so only the chosen ones are set to true and the
        // rest keep their value.
        form.patchValue(Object.fromEntries(chosen.map(({ name }) => [name, true])));
      } else if (question.controlName) {
        // One control serves all options and takes the value of the chosen one. A text that
        // matches no option throws here, which reveals a misspelt move.
        form.patchValue({ [question.controlName]: chosen[0].value! });
      } else {
        // Fills the controls by position: 'Tadpole', 'Water flea', 'Algae' go to the first, second
        // and third. A plain string such as '5' becomes a list of one and goes to the first
        // control.
        form.patchValue(Object.fromEntries(names.map((name, index) => [name, [given].flat()[index]])));
      }
    }
    const data = found
      ? helper.prepareQuestionData(found.question, found.form.getRawValue())
      : buttons.find(({ content }) => content === given)!.data;
    const result = await lessons.submitLessonPage({ ...row, typed: { pageid, data, text: '' } }, false, siteId);
    // Where the result names no next page, the buttons that come with it decide, and the move says
    // which by its index from 0. After '5' for 'How many legs?' that index is 1, so the second
    // button is followed, and the next move expects 'The heron'.
    pageid = result.newpageid ?? result.buttons![button].pageId;
  }
  // A list of moves that stops too early fails here, before the retake is ended.
  expect(pageid).toBe(AddonModLessonProvider.LESSON_EOL);
  return lessons.endRetake(row, false, siteId);
}

test('a lesson that is played without a network takes the same way as on the site, and gets the same grade', async () => {
  // Two rounds of eleven moves. The first answers 'Who is calling?' three times before it gets on;
  // the second gives one answer there and is led to 'What floats there?' instead, a page the first
  // never meets.
  const moves: Move[] = [
    ['At the gate', 'Along the reeds'],
    ['Who is calling?', ['A gate that wants oil']],
    ['Who is calling?', ['A gate that wants oil']],
    ['Who is calling?', ['A <em>common frog</em>']],
    ['Who comes up for air?', ['The newt', 'The stickleback']],
    ['Who comes up for air?', ['The newt', 'The water beetle']],
    ['How many legs?', '5', 1],
    ['The heron', ['True']],
    ['Who eats whom?', ['Tadpole', 'Water flea', 'Algae']],
    ['What will you remember?', '<p>The heron.</p>'],
    ['Back at the gate', 'Once more around'],
    ['At the gate', 'Along the reeds'],
    // A fourth answer does not count, but opens the next page.
    ['Who is calling?', ['A heron']],
    ['What floats there?', 'Baby frogs'],
    ['What floats there?', 'fish'],
    ['What floats there?', 'worms'],
    ['Who comes up for air?', ['The newt']],
    ['How many legs?', '6,0'],
    ['The heron', ['False']],
    ['Who eats whom?', ['Tadpole', 'Algae', 'Water flea'], 1],
    ['What will you remember?', '<p>The mud.</p>'],
    ['Back at the gate', 'Finish the walk'],
  ];
  const online = await play(moves);
  const lessons = TestBed.inject(AddonModLessonProvider);
  // Must happen while the site can still be reached, since the second play has only what is on the
  // device.
  await lessons.fetchOfflineData(lessonOf(WALK).id);
  await lessons.fetchAccessSummary({ ...lessonOf(WALK).settings, id: lessonOf(WALK).id });

  server.reached = false;
  const offline = await play(moves);
  // Still only the retake played online: nothing of the second has got to the site before the
  // sync.
  expect(retakes()).toHaveLength(1);
  server.reached = true;
  await TestBed.inject(AddonModLessonSyncProvider).syncAll(siteId);

  // The two were played at different moments, so step times are set to 0 and the end is reduced to
  // whether there is one. All else in the steps has to be equal.
  const [first, second] = retakes().map(({ steps, seen, timeend }) => ({
    steps: steps.map((step) => ({ ...step, time: 0 })),
    seen,
    isFinished: timeend > 0,
  }));
  expect(first.isFinished).toBe(true);
  expect(second).toEqual(first);
  // Here the end worked out on the device is held against the one from the site; the records above
  // only compare what the site stored.
  expect(offline['gradelesson']).toEqual(online['gradelesson']);
  expect(offline['progresscompleted']).toEqual(online['progresscompleted']);
  const { students } = (await TestBed.inject(CoreSitesProvider)
    .getCurrentSite()!
    .read('mod_lesson_get_report', {
      lessonid: lessonOf(WALK).id,
      groupid: 0,
    }))!;
  // The first grade may be any number, but not missing, and the second must equal it.
  expect(students[0].attempts.map(({ grade }) => grade)).toEqual([expect.any(Number), students[0].attempts[0].grade]);
});

test('a report holds the retakes of a group, and for learners only their own', () => {
  // Asks the site directly as the given user, and flattens the report to the number of attempts
  // followed by the ids of its students.
  const read = (userid: number, groupid: number) => {
    const args = { lessonid: lessonOf(WALK).id, groupid };
    const report = server.control('act', { userid, function: 'mod_lesson_get_report', args }) as LessonReport;
    return [report.numofattempts, ...report.students.map(({ id }) => id)];
  };
  const { groups } = server.state.records;
  const groupOf = (userid: number) => groups.find(({ userids }) => userids.includes(userid))!.id;
  // Group 0 stands for everybody. Of the 3 attempts 2 are SAMIR's, as the next line shows, which
  // leaves 1 for CHLOE.
  expect(read(MARTA, 0)).toEqual([3, CHLOE, SAMIR]);
  expect(read(MARTA, groupOf(SAMIR))).toEqual([2, SAMIR]);
  // A learner who names another's group still gets the own 2 attempts, and nothing of CHLOE.
  expect(read(SAMIR, groupOf(CHLOE))).toEqual([2, SAMIR]);
  expect(read(LENA, 0)).toEqual([0]);
});

test('all reports of a downloaded lesson open without a network', async () => {
  // Replaces the server from the setup, so that the records read and the network cut below belong
  // to the teacher's app.
  ({ server } = await startApp(FEATURES, { account: DEMO_ACCOUNTS.teacher }));
  const { id } = server.state.records.modules.find(({ name }) => name === WALK)!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, BIOLOGY, true);
  server.reached = false;

  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  // Pages load their content asynchronously, so the text is awaited and not expected at once.
  const shows = (text: string) => vi.waitFor(() => expect(fixture.nativeElement.textContent).toContain(text));
  await nav.setRoot('AddonModLessonIndexPage', { module, courseId: BIOLOGY, action: 'report' });
  await shows('Samir');
  const place = { courseId: BIOLOGY, lessonId: module.instance, userId: SAMIR };
  await nav.push('AddonModLessonUserRetakePage', { ...place, retake: 1 });
  await shows('That the heron did not move for ten minutes.');
});

test('a lesson whose password nobody has typed is named by the download of its course, and stays missing', async () => {
  const { id, courseid } = server.state.records.modules.find(({ name }) => name === LOCKED)!;
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const delegate = TestBed.inject(CoreCourseModulePrefetchDelegate);
  // A function, as the same download runs twice: once before the password is known and once after.
  const download = () => delegate.prefetchModule(module, courseid, false);
  await expect(download()).rejects.toMatchObject({ error: 'addon.mod_lesson.passwordneeded' });
  expect(await delegate.getModuleStatus(module, courseid)).toBe(CoreConstants.NOT_ON_DEVICE);

  // The second download is given no password, so it can only succeed if this call has left it
  // where the download finds it.
  await TestBed.inject(AddonModLessonProvider).checkLessonPassword(module.instance, 'lighthouse');
  await download();
  expect(await delegate.getModuleStatus(module, courseid)).not.toBe(CoreConstants.NOT_ON_DEVICE);
});

test('what the previous app kept of lessons goes on here, and passwords lie encrypted', async () => {
  // Keyed by the old table names, one record each. The page attempt still carries lessonAndPage, a
  // combined key that the migration drops.
  const kept: Record<string, LegacyRecord> = {
    qva_mod_lesson_password: { id: 5, password: 'lighthouse' },
    qva_mod_lesson_page_attempts: {
      ...{ lessonid: 5, retake: 2, pageid: 7, type: 3, newpageid: 8, timemodified: 9, lessonAndPage: [5, 7] },
      ...{ data: { answer: 'frog' }, userAnswer: { text: 'frog' }, correct: true },
    },
    qva_mod_lesson_retakes_finished_sync: { lessonid: 5, retake: 1, pageid: 7, timefinished: 9 },
  };
  // Tables that are not in kept read as empty. The spy sits on the prototype, so it works for
  // whichever instance the move uses.
  vi.spyOn(LegacyStores.prototype, 'read').mockImplementation(async (_, table) => (kept[table] ? [kept[table]] : []));
  vi.spyOn(LegacyStores.prototype, 'clear').mockResolvedValue(undefined);
  const database = await TestBed.inject(CoreSitesProvider).getSiteDb(siteId);
  await TestBed.inject(CoreLegacyTables).move('site', database, LESSON_MIGRATIONS);

  expect(await TestBed.inject(AddonModLessonSite).readPassword(5)).toBe('lighthouse');
  // Reads the raw rows, past the service that decrypts them, to see that the plain text is not in
  // the table.
  expect(JSON.stringify(await database.getAllRecords(PASSWORD_TABLE.name))).not.toContain('lighthouse');
  const [attempt] = await TestBed.inject(AddonModLessonOfflineProvider).getWaiting({ lessonid: 5, retake: 2 });
  expect(attempt).toMatchObject({ data: { answer: 'frog' }, userAnswer: { text: 'frog' }, correct: true, pageid: 7 });
  expect(await TestBed.inject(AddonModLessonSyncProvider).readRetakeFinishedInSync(5)).toMatchObject({ pageid: 7 });
});
