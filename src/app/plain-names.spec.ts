import { TestBed } from '@angular/core/testing';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageParams } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { CHLOE, LENA } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import { FEATURES } from './features';

const [BIOLOGY, ENGLISH] = [2, 4];
const NAME = 'Is a<b or b>a? Tom & Jerry';
const TITLE = '.core-page-title';

test('what people call things is no markup, wherever it shows', async () => {
  const { server } = await startApp(FEATURES);
  const { accounts, assignments, calendarEvents, categories, courses, forumPosts, learningPlans, modules } =
    server.state.records;
  accounts.forEach((account) => Object.assign(account, { firstname: NAME, lastname: '' }));
  forumPosts.forEach((post) => (post.subject = NAME));
  courses.forEach((course) => (course.fullname = NAME));
  [...calendarEvents, ...categories, ...learningPlans, ...modules].forEach((thing) => (thing.name = NAME));
  assignments.forEach(({ settings }) => settings.gradeInfo.scale.forEach((step) => (step.label = NAME)));
  const course = courses.find(({ id }) => id === BIOLOGY)!;
  const forum = modules.find(({ courseid, modname }) => courseid === BIOLOGY && modname === 'forum')!;

  /** Where the name stands. */
  const pages: [CorePageName, CorePageParams, ...string[]][] = [
    ['CoreCoursesMyCoursesPage', {}, 'h2'],
    ['CoreCoursesCategoriesPage', {}, '.core-row-text'],
    ['CoreCourseSectionPage', { course }, TITLE, 'core-course-module .title'],
    ['CoreUserParticipantsPage', { courseId: BIOLOGY }, '.core-row-text'],
    ['CoreUserProfilePage', { userId: CHLOE }, TITLE, 'h2'],
    ['CoreGradesCoursesPage', {}, '.core-row-text'],
    ['CoreGradesCoursePage', { courseId: ENGLISH, userId: LENA }, '.core-grades-table-range'],
    ['AddonCompetencyPlanListPage', {}, '.core-row-text'],
    ['AddonModForumIndexPage', { module: forum, courseId: BIOLOGY }, TITLE, '.subject'],
    ['AddonModForumDiscussionPage', { discussionId: 1 }, TITLE, 'article h2'],
    ['AddonCalendarListPage', {}, '.core-row-text'],
  ];
  for (const [page, params, ...places] of pages) {
    const fixture = TestBed.createComponent(CorePageStack);
    const element: HTMLElement = fixture.nativeElement;
    await fixture.componentInstance.nav.setRoot(page, params);
    for (const place of places) {
      const texts = () => [...element.querySelectorAll(place)].map(({ textContent }) => textContent).join('\n');
      await vi.waitFor(() => expect(texts(), `${page} ${place}`).toContain(NAME));
    }
    const hints = [...element.querySelectorAll<HTMLElement>('[title*="Jerry"]')].map(({ title }) => title.trim());
    expect(new Set([NAME, ...hints])).toEqual(new Set([NAME]));
    fixture.destroy();
  }
}, 60_000);
