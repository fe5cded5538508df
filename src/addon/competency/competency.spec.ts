/*
 * Checks the competency feature against a demo site that startApp sets up anew in each test. Some
 * tests ask the delegates which entries they offer, one calls the provider directly, and the
 * others open a page in a real page stack and read its text. The server handle from startApp lets
 * a test count calls, add records or replace an answer. Expected texts are partly translation keys
 * and partly names from the site's data.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { By } from '@angular/platform-browser';
import { CoreRefresherComponent } from '@core/components/refresher';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreUserDelegate } from '@core/user/user-delegate.service';
import { userFeature } from '@core/user/user.feature';
import { CoreUserProvider } from '@core/user/user.service';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { CHLOE, LENA, MARTA, SAMIR } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import { competencyFeature } from './competency.feature';
import { AddonCompetencyProvider } from './competency.service';

const { learner, teacher } = DEMO_ACCOUNTS;
const FEATURES = [courseFeature, filepoolFeature, userFeature, competencyFeature];
/**
 * Ids of courses, then of plans, then of competencies. They have to agree with the demo site's
 * data, on which the expected results rest.
 */
const [BIOLOGY, MATHS, ENGLISH] = [2, 3, 4];
const [NATURALIST, EMPTY_PLAN, OF_SAMIR] = [1, 5, 6];
const [SAMPLE, NUMBERS, RIGHT_ANGLE] = [6, 7, 11];

/**
 * Set by open, so a test can use it only after that call; opening another page replaces it.
 */
let fixture: ComponentFixture<CorePageStack>;

async function open(page: CorePageName, params: CorePageParams): Promise<HTMLElement> {
  fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.push(page, params);
  const element: HTMLElement = fixture.nativeElement;
  // A failed expectation makes waitFor try again, so this goes on until the page's column has been
  // rendered, with the app stable in each round.
  await vi.waitFor(async () => {
    await fixture.whenStable();
    expect(element.querySelector('.core-column')).toBeTruthy();
  });
  return element;
}

/**
 * Runs of white space shrink to one space, so line breaks in a template do not matter to the
 * comparisons.
 */
const textOf = (element: HTMLElement, selector: string) =>
  [...element.querySelectorAll(selector)].map(({ textContent }) => textContent.replace(/\s+/g, ' ').trim());

// The three expected values stand for main menu, course tabs and profile, in the order of the
// found array below.
test.each([
  { who: 'a learner, beside a classmate', account: learner, userId: CHLOE, expected: [true, true, false] },
  { who: 'a teacher, beside a learner', account: teacher, userId: LENA, expected: [true, true, true] },
  { who: 'a teacher, beside herself', account: teacher, userId: MARTA, expected: [true, true, false] },
  { who: 'a course without any', account: learner, userId: CHLOE, course: ENGLISH, expected: [true, false, false] },
])('menu, course and profile lead to the competencies: $who', async (row) => {
  // Only the last row names a course; the others use biology.
  const { account, userId, course = BIOLOGY, expected } = row;
  await startApp(FEATURES, { account });
  const user = await TestBed.inject(CoreUserProvider).getProfile(userId);
  const menu = TestBed.inject(CoreMainMenuDelegate);
  const users = TestBed.inject(CoreUserDelegate);
  await Promise.all([menu.whenLoaded(), users.whenLoaded()]);
  const profile = users.getProfileHandlersFor(user);
  // The call above returns at once with a function, whose entries may still be incomplete. It is
  // therefore called only after this wait.
  await vi.waitFor(() => expect(users.areHandlersLoaded()).toBe(true));
  const tabs = await TestBed.inject(CoreCourseOptionsDelegate).getHandlersForCourse({ id: course });
  const found = [menu.getHandlers()(), tabs, profile()];
  // Reduces each list to whether it holds the feature's entry. A teacher who looks at herself gets
  // [true, true, false]: menu and course have it, her own profile does not.
  expect(found.map((entries) => entries.some(({ name }) => name === 'AddonCompetency'))).toEqual(expected);
});

test.each([
  { where: 'a course', courseId: BIOLOGY, page: 'AddonCompetencyCourseCompetenciesPage' },
  { where: 'a course that names none', courseId: ENGLISH, page: undefined },
  { where: 'elsewhere', courseId: undefined, page: 'AddonCompetencyPlanListPage' },
])('a profile that was opened from $where leads to $page', async ({ courseId, page }) => {
  await startApp(FEATURES, { account: teacher });
  const user = await TestBed.inject(CoreUserProvider).getProfile(LENA);
  const users = TestBed.inject(CoreUserDelegate);
  const entries = users.getProfileHandlersFor(user, courseId);
  await vi.waitFor(() => expect(users.areHandlersLoaded()).toBe(true));
  // Has nothing but push, so an action that used more of the controller would fail here.
  const nav = { push: vi.fn() } as Partial<CoreNavController> as CoreNavController;
  // Where no such entry is offered, the optional chain runs no action, and push stays uncalled as
  // the row without a page expects.
  await entries()
    .find(({ name }) => name === 'AddonCompetency')
    ?.data.action(new Event('click'), nav, user, courseId);
  expect(nav.push).toHaveBeenCalledTimes(page ? 1 : 0);
  if (page) {
    // A missing course adds no property: from biology the parameters are { userId: LENA, courseId:
    // 2 }, from elsewhere { userId: LENA }.
    expect(nav.push).toHaveBeenCalledWith(page, { userId: LENA, ...(courseId && { courseId }) });
  }
});

test('only their teachers see the plans and competencies of others', async () => {
  await startApp(FEATURES);
  const competencies = TestBed.inject(AddonCompetencyProvider);
  // Functions rather than promises, so that each request starts in its own turn and its rejection
  // is handled by the expectation at once.
  for (const read of [
    () => competencies.getLearningPlans(SAMIR),
    () => competencies.getLearningPlan(OF_SAMIR),
    () => competencies.getCompetencyInPlan(OF_SAMIR, SAMPLE),
    () => competencies.getCourseCompetencies(BIOLOGY, SAMIR),
    () => competencies.getCompetencyInCourse(BIOLOGY, SAMPLE, SAMIR),
  ]) {
    await expect(read()).rejects.toMatchObject({ kind: 'refused', errorcode: 'nopermission' });
  }
});

test.each([
  {
    where: 'a plan',
    params: { planId: NATURALIST, competencyId: NUMBERS },
    log: 'core_competency_log_plan_competency_view',
  },
  {
    where: 'a course',
    params: { courseId: MATHS, competencyId: RIGHT_ANGLE },
    log: 'core_competency_log_course_competency_view',
  },
] as const)('a competency of $where is read anew with a pull, and counts as seen once', async ({ params, log }) => {
  const { server } = await startApp(FEATURES);
  const page = await open('AddonCompetencyCompetencyPage', params);
  const views = () => server.control('calls', { function: log });
  // The first view has to be logged before the pull; only then does the count at the end show that
  // refreshing added none.
  await vi.waitFor(() => expect(views()).toHaveLength(1));
  const { competencyId: competencyid } = params;
  // The plan's row has no course, so its evidence is recorded with course 0.
  const courseid = 'courseId' in params ? params.courseId : 0;
  const place = { competencyid, courseid, userid: LENA, actionuserid: MARTA };
  const values = { ...place, time: server.state.now(), grade: 4, description: 'Seen today.' };
  // Added after the page was read, so the page can learn of it only by asking the site again.
  server.control('add', { record: 'competencyEvidence', values });

  const refresher = fixture.debugElement.query(By.directive(CoreRefresherComponent));
  refresher.triggerEventHandler('pulled', { complete: () => undefined });
  await vi.waitFor(async () => {
    await fixture.whenStable();
    expect(textOf(page, 'dd .core-badge')).toEqual(['core.yes', 'Can teach it']);
  });
  // Asked once the refreshed badges are there, when the load has passed.
  expect(views()).toHaveLength(1);
});

test('a plan shows its own status, and no date where it has none', async () => {
  await startApp(FEATURES);
  const page = await open('AddonCompetencyPlanPage', { planId: EMPTY_PLAN });
  const facts = textOf(page, 'dt');
  // Compares the whole list, so a date entry would fail the test without being named in it.
  expect(facts).toEqual(['addon.competency.status', 'addon.competency.progress']);
  expect(textOf(page, 'dd')[0]).toBe('addon.competency.planstatusdraft');
  expect(textOf(page, 'li')).toEqual(['addon.competency.nocompetencies']);
});

test('the competencies of somebody else stand under their name, without what is said to oneself', async () => {
  const { server } = await startApp(FEATURES, { account: teacher });
  // With no picture address, toUser gives true, and the card has to show the icon that is looked
  // for below.
  const answer = { id: SAMIR, fullname: 'Samir Haddad', profileimageurl: '' };
  server.control('answer', { function: 'core_user_get_profile', answer });
  const page = await open('AddonCompetencyCourseCompetenciesPage', { courseId: BIOLOGY, userId: SAMIR });
  await vi.waitFor(() => expect(textOf(page, 'addon-competency-user-card')).toEqual(['Samir Haddad']));
  expect(page.querySelector('addon-competency-user-card core-icon')).toBeTruthy();
  // The progress bar belongs to what users see about themselves, so it has to be absent here,
  // while the ratings still show.
  expect(page.querySelector('core-progress-bar')).toBeNull();
  expect(textOf(page, 'addon-competency-rating')).toEqual(['Can do it', 'Not yet']);
});
