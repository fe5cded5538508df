/*
 * Runs the preview page inside a real page stack against a test server whose records and clock the
 * tests control. Each test opens a course by its id, presses a button found by its text, and then
 * checks what the user sees and whether the course lists were told. Dialogs and windows are
 * replaced by spies, so that the answers of the user are fixed in advance.
 */
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { Windows } from '@platform/windows';
import { type TestApp, startApp } from '@testing/start-app';
import { coursesFeature } from '../courses.feature';
import { CoreCoursesProvider } from '../courses.service';

let app: TestApp;
let fixture: ComponentFixture<CorePageStack>;
/**
 * Shared by all the tests, so its calls are cleared before each one; otherwise the counts would
 * add up.
 */
const listsTold = vi.fn<() => void>();

beforeEach(async () => {
  app = await startApp([filepoolFeature, coursesFeature, courseFeature]);
  fixture = TestBed.createComponent(CorePageStack);
  listsTold.mockClear();
  TestBed.inject(CoreEventsProvider).on(CoreCoursesProvider.EVENT_MY_COURSES_UPDATED, listsTold, app.site.getId());
  const domUtils = TestBed.inject(CoreDomUtilsProvider);
  // Stands for a user who agrees to enrol. The loading modal is replaced by an object that has
  // just the method the code calls.
  vi.spyOn(domUtils, 'showConfirm').mockResolvedValue();
  vi.spyOn(domUtils, 'showModalLoading').mockReturnValue({ dismiss: () => {} });
});

/**
 * Matches a part of the text and gives the first hit, or undefined while the page is still without
 * it. The tests pass translation keys, since these are what the buttons show here.
 */
const button = (text: string): HTMLElement | undefined =>
  [...fixture.nativeElement.querySelectorAll('ion-button, .core-row')].find((found) =>
    found.textContent.includes(text),
  );

const expectButton = (text: string) =>
  vi.waitFor(async () => {
    // Pending rendering has to settle before the look, and waitFor repeats both until the button
    // is there.
    await fixture.whenStable();
    expect(button(text)).toBeDefined();
  });

/** A link knows no more of a course than its id. */
async function open(fullname: string): Promise<number> {
  const { id } = app.server.state.records.courses.find((course) => course.fullname === fullname)!;
  await fixture.componentInstance.nav.push('CoreCoursesCoursePreviewPage', { course: { id } });
  return id;
}

test.each([
  ['Pottery club', 'All places in this course are taken.'],
  ['Orchestra club', 'This course is not open to you. Please ask its teacher.'],
])('%s does not take the user, and says why', async (name, reason) => {
  // The refusal is no wrong key, so it leaves the loop in join and reaches this modal with the
  // server's own reason.
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault').mockResolvedValue();
  await open(name);
  await expectButton('core.courses.enrolme');
  button('core.courses.enrolme')!.click();
  await vi.waitFor(() => expect(showError).toHaveBeenCalledOnce());
  expect(showError.mock.lastCall![0]).toMatchObject({ error: reason });
  expect(listsTold).not.toHaveBeenCalled();
});

test('who leaves while the site is slow to list the course finds it among the own courses all the same', async () => {
  // The site accepts the enrolment but takes 60 seconds of its own clock to list the course.
  app.server.control('configure', { name: 'enrolmentdelay', value: 60 });
  // The first attempt goes without a key and is refused, which opens the key page. Its answer is
  // accepted, so the page opens exactly once.
  const openModal = vi.spyOn(TestBed.inject(CoreNavigation), 'openModal').mockResolvedValue('cinnamon');
  const id = await open('Baking club');
  await expectButton('core.courses.enrolme');
  button('core.courses.enrolme')!.click();
  await vi.waitFor(() => expect(app.server.state.records.enrolments.at(-1)).toMatchObject({ courseid: id }));
  expect(openModal).toHaveBeenCalledOnce();
  // Replaces the page while its action still waits for the course to be listed.
  await fixture.componentInstance.nav.setRoot('CoreCoursesMyCoursesPage');
  expect(listsTold).not.toHaveBeenCalled();
  await open('Baking club');
  // A new page knows nothing of the pending enrolment and still offers to enrol, as the site
  // doesn't list the user yet.
  await expectButton('core.courses.enrolme');
  // Passing the delay ends the wait that the first page left behind. Its announcement then makes
  // the open page read again and offer the contents.
  app.server.control('clock', { seconds: 60 });
  await vi.waitFor(() => expect(listsTold).toHaveBeenCalledOnce());
  await expectButton('core.course.contents');
  expect(await TestBed.inject(CoreCoursesProvider).getUserCourse(id)).toMatchObject({ fullname: 'Baking club' });
});

test('a course that was paid for on the site opens once the user is back, whatever became of the window', async () => {
  app.site.privateToken = '';
  // The window reports itself closed at once, so closing alone can't be taken as proof of a
  // payment.
  const openWindow = vi
    .spyOn(TestBed.inject(Windows), 'open')
    .mockResolvedValue({ closed: Promise.resolve(), close: () => {} });
  vi.spyOn(document, 'visibilityState', 'get').mockReturnValue('visible');
  const id = await open('Climbing club');
  await expectButton('core.courses.sendpaymentbutton');
  button('core.courses.sendpaymentbutton')!.click();
  // Checked without any waiting, so the call has to happen in the same synchronous run as the
  // click.
  expect(openWindow, 'a later window would be blocked').toHaveBeenCalledWith(
    `${app.site.getURL()}/enrol/index.php?id=${id}`,
  );
  const readings = () => app.server.control('calls', { function: 'core_course_get_enrolment_methods' });
  // The second reading finds no enrolment yet, so the payment button must still be there.
  await vi.waitFor(() => expect(readings()).toHaveLength(2));
  await expectButton('core.courses.sendpaymentbutton');

  const values = { courseid: id, userid: app.site.getUserId(), role: 'student' };
  // Puts the enrolment straight into the server's records, as if the payment had gone through. The
  // event below then plays the user's return to the app.
  app.server.control('add', { record: 'enrolments', values });
  document.dispatchEvent(new Event('visibilitychange'));
  await expectButton('core.course.contents');
  // Exactly once, although the page also hears its own announcement.
  expect(listsTold).toHaveBeenCalledOnce();
});
