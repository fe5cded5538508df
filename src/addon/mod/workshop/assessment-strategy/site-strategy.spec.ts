/*
 * Starts the app against the test server, signed in as ravi, and opens a submission page whose
 * assessment form is drawn by a site plug-in. It clicks the radio buttons the template rendered,
 * saves once with gaps and once complete, and reads the server's own records to see what arrived.
 * The steps build on each other: the errors of the first save must show before the later clicks
 * can clear them.
 */
import { TestBed } from '@angular/core/testing';
import { courseFeature } from '@core/course/course.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { sitePluginsFeature } from '@core/siteplugins/siteplugins.feature';
import { userFeature } from '@core/user/user.feature';
import { RAVI } from '@site/seed/makers-course';
import { YARA } from '@site/seed/weather-class';
import { startApp } from '@testing/start-app';
import { workshopFeature } from '../workshop.feature';

// The compiler and all that templates may use.
beforeAll(() => import('@core/components/compile-html/compiler'), 60_000);

test('the form of a plug-in says what is missing, and its answers reach the site', async () => {
  const features = [courseFeature, userFeature, workshopFeature, sitePluginsFeature];
  const { server } = await startApp(features, { account: { username: 'ravi', password: 'ravi-learns' } });
  const { modules, workshopAnswers, workshopAssessments, workshopSubmissions } = server.state.records;
  const { id: moduleId, courseid: courseId, instance } = modules.find(({ name }) => name === 'Whose stool stands?')!;
  const { id: submissionId } = workshopSubmissions.find((own) => own.instance === instance && own.userid === YARA)!;
  // This is the server's live record, not a copy, so the later wait on its grade sees the change
  // that the save causes.
  const assessment = workshopAssessments.find((own) => own.submissionid === submissionId && own.reviewerid === RAVI)!;

  const fixture = TestBed.createComponent(CorePageStack);
  const page = fixture.nativeElement as HTMLElement;
  const params = { moduleId, courseId, submissionId, assessmentId: assessment.id };
  await fixture.componentInstance.nav.setRoot('AddonModWorkshopSubmissionPage', params);
  // The page is queried anew on each call, because querySelectorAll returns a static list.
  const thumbs = (index: number) => page.querySelectorAll<HTMLInputElement>(`[name="grade_${index}"]`);
  // The third criterion must have its three buttons before anything is clicked, as the form is
  // drawn asynchronously.
  await vi.waitFor(() => expect(thumbs(2)).toHaveLength(3));
  const save = () =>
    [...page.querySelectorAll('ion-button')].find(({ textContent }) => textContent.trim() === 'core.save')!.click();
  const expectMissing = (count: number) =>
    vi.waitFor(() => expect(page.querySelectorAll('[role=alert]')).toHaveLength(count));

  // One of three criteria is answered, so saving must report the other two.
  thumbs(0)[1].click();
  save();
  await expectMissing(2);
  thumbs(1)[2].click();
  thumbs(2)[0].click();
  // Answering alone removes the messages; no save has happened in between.
  await expectMissing(0);
  save();
  await vi.waitFor(() => expect(assessment.grade).toBe(10));
  const answers = workshopAnswers.filter(({ assessmentid }) => assessmentid === assessment.id);
  // The buttons run from value 2 down to 0: places 1, 2 and 0 were clicked, which gives 1, 0 and
  // 2.
  expect(answers.map(({ value }) => value)).toEqual([1, 0, 2]);
});
