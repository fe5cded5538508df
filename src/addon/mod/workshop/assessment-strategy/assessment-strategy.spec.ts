/*
 * Drives the assessment form inside a small host page against a test site, and compares what the
 * form shows with what the site holds. `beforeEach` starts the app anew with that page registered;
 * `open` then sets the shared `fixture`, `element` and `page`, so `fill`, `writeToAuthor` and
 * `page.form()` work only after it. `act` calls the site as the learner without going through the
 * form. Several tests change the site's records directly and then read the page again or restart
 * the app, to see what becomes of typed text.
 */
import { Component, type OnInit, inject, input, signal, viewChild } from '@angular/core';
import { type ComponentFixture, TestBed } from '@angular/core/testing';
import type { SiteAnswer, SiteFunctionName } from '@contract/functions';
import { courseFeature } from '@core/course/course.feature';
import { CorePageStack } from '@core/navigation/page-stack';
import { userFeature } from '@core/user/user.feature';
import { LENA, MARTA } from '@site/seed/course-plans';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { workshopFeature } from '../workshop.feature';
import type { AddonModWorkshopAccessInfo, AddonModWorkshopRecord } from '../workshop.records';
import { AddonModWorkshopAssessmentSync } from '../assessment-sync.service';
import { AddonModWorkshopProvider } from '../workshop.service';
import { AddonModWorkshopAssessmentStrategyComponent } from './assessment-strategy';

/**
 * `findOpen` looks modules up by these names, so they must match the seed. To judge by the fields
 * the tests fill, ANIMAL asks for comments, BALCONY for grades with comments, ICE for a level of
 * each criterion and SIXTY for one of two grades.
 */
const [ANIMAL, BALCONY, ICE, SIXTY] = [
  'Describe it, and let others draw it',
  'A pond of one square metre',
  'Explain it to a six-year-old',
  'Sixty words, and not the end',
];
const SAVE = 'mod_workshop_save_assessment';

/**
 * The form is created only once `shown` has a value, since its workshop and access inputs are
 * required.
 */
@Component({
  imports: [AddonModWorkshopAssessmentStrategyComponent],
  template: `
    @if (shown(); as shown) {
      <addon-mod-workshop-assessment-strategy
        [edit]="shown.access.assessingallowed"
        [workshop]="shown.workshop"
        [access]="shown.access"
        [assessmentId]="assessmentId()"
        [userId]="5"
        [strategy]="strategy() ?? shown.workshop.strategy"
      />
    }
  `,
})
class AssessmentPage implements OnInit {
  readonly courseId = input.required<number>();
  readonly moduleId = input.required<number>();
  readonly assessmentId = input.required<number>();
  /**
   * Left out, the workshop's own strategy applies; a test passes a name here to get one that the
   * app does not know.
   */
  readonly strategy = input<string>();
  /**
   * Throws when read before the form is drawn, so tests ask for it only after `open` has waited.
   */
  readonly form = viewChild.required(AddonModWorkshopAssessmentStrategyComponent);
  readonly shown = signal<{ workshop: AddonModWorkshopRecord; access: AddonModWorkshopAccessInfo } | undefined>(
    undefined,
  );
  private readonly workshops = inject(AddonModWorkshopProvider);

  ngOnInit(): Promise<void> {
    return this.read();
  }

  /**
   * Tests call this after `invalidateContent` to act as a refresh of the page: a new access record
   * reaches the form, whose effect then reads the assessment again.
   */
  async read(): Promise<void> {
    const workshop = await this.workshops.getWorkshop(this.courseId(), this.moduleId());
    // The access needs the workshop's id, so the two come one after the other, but they are set
    // together: the form sees no mixture of two readings.
    this.shown.set({ workshop, access: await this.workshops.getAccess(workshop.id) });
  }
}

let server: TestSite;
let restart: () => Promise<unknown>;
let fixture: ComponentFixture<CorePageStack>;
let element: HTMLElement;
let page: AssessmentPage;

beforeEach(async () => {
  const pages = { AssessmentPage: async () => AssessmentPage };
  // The parentheses are needed to destructure into variables that exist already. The last entry
  // adds no more than the host page, so that the stack can open it by name.
  ({ server, restart } = await startApp([courseFeature, userFeature, workshopFeature, { pages }]));
});

/** The first assessment that the learner has not made yet. */
function findOpen(name: string): { readonly module: TestSite['state']['records']['modules'][number]; id: number } {
  const { modules, workshopAssessments, workshopSubmissions } = server.state.records;
  const module = modules.find((own) => own.name === name)!;
  const ids = workshopSubmissions.filter(({ instance }) => instance === module.instance).map(({ id }) => id);
  // An assessment that has a grade is no longer found, so a test that saved one must keep its id
  // rather than search again.
  const { id } = workshopAssessments.find(
    ({ reviewerid, submissionid, grade }) => reviewerid === LENA && ids.includes(submissionid) && grade === undefined,
  )!;
  return { module, id };
}

/**
 * Also called a second time after `restart`, to open the same assessment from a fresh page stack;
 * the shared variables then point to the new page.
 */
async function open(name: string, strategy?: string): Promise<number> {
  const { module, id: assessmentId } = findOpen(name);
  fixture = TestBed.createComponent(CorePageStack);
  element = fixture.nativeElement;
  const params = { courseId: module.courseid, moduleId: module.id, assessmentId, strategy };
  await fixture.componentInstance.nav.setRoot('AssessmentPage', params);
  // A note ends the wait as well, because a strategy without a handler draws no criterion to wait
  // for.
  await vi.waitFor(() => expect(element.querySelector('addon-mod-workshop-criterion, core-note')).toBeTruthy());
  await fixture.whenStable();
  // The stack creates the page itself, so its instance has to be searched for in the tree by its
  // class.
  page = fixture.debugElement.query(({ componentInstance }) => componentInstance instanceof AssessmentPage)
    .componentInstance as AssessmentPage;
  return assessmentId;
}

const act = <Name extends SiteFunctionName>(name: Name, args: object) =>
  server.control('act', { userid: LENA, function: name, args: { ...args } }) as SiteAnswer<Name>;
/** What the site has. Of levels, the place of the chosen one. */
function readAnswers(assessmentid: number): readonly object[] {
  // Level ids depend on the seed, so the chosen one is turned into its place: the third level of a
  // criterion reads as 2. Where a criterion has no levels, `level` is undefined.
  const { fields, current } = act('mod_workshop_get_assessment_form', { assessmentid });
  return current.map(({ chosenlevelid, ...said }, index) => {
    const level = fields[index].fields?.findIndex(({ levelid }) => levelid === chosenlevelid);
    return { ...said, level };
  });
}
const countErrors = () => element.querySelectorAll('[role=alert]').length;
const calls = () => server.control('calls', { function: SAVE });

/** By the name of its field; of radio buttons, the place of the one that is chosen. */
function fill(values: Readonly<Record<string, string | number>>): void {
  for (const [name, value] of Object.entries(values)) {
    const fields = element.querySelectorAll<HTMLInputElement>(`[name="${name}"]`);
    const field = fields[typeof value === 'number' ? value : 0];
    // The type of the value decides, not its content: `grade_1: 1` checks the second radio button
    // of that name, while `grade_1: '5'` sets the value of the first field.
    if (typeof value === 'number') {
      field.checked = true;
    } else {
      field.value = value;
    }
    // Setting a property from code fires no event, so both are sent, whichever of them the field
    // listens to.
    field.dispatchEvent(new Event('input'));
    field.dispatchEvent(new Event('change'));
  }
}

function writeToAuthor(html: string): void {
  // The editor is an editable element without a value of its own, so `fill` cannot reach it.
  const editor = element.querySelector('.core-rte-editor')!;
  editor.innerHTML = html;
  editor.dispatchEvent(new Event('input'));
}

// Each row has the activity, the number of errors an empty form shows, what is filled in, and what
// the site must then hold. BALCONY counts 4: three grades and the required feedback to the author.
// Its comments are optional, as one of three is enough.
test.each([
  [
    ANIMAL,
    2,
    { peercomment_0: 'Its head', peercomment_1: '1 < 2' },
    [{ peercomment: 'Its head' }, { peercomment: '1 < 2' }],
  ],
  [
    BALCONY,
    4,
    { grade_0: '0', grade_1: '5', grade_2: '1', peercomment_1: 'Mud' },
    [{ grade: '0' }, { grade: '5', peercomment: 'Mud' }, { grade: '1' }],
  ],
  [SIXTY, 3, { grade_0: 0, grade_1: 1, grade_2: 0 }, [{ grade: '0' }, { grade: '1' }, { grade: '0' }]],
  [ICE, 2, { chosenlevelid_0: 0, chosenlevelid_1: 2 }, [{ level: 0 }, { level: 2 }]],
])('“%s” is assessed once nothing is missing, and shows what was said', async (name, missing, values, answers) => {
  const id = await open(name);
  expect(await page.form().saveAssessment()).toBe(false);
  await vi.waitFor(() => expect(countErrors()).toBe(missing));
  // What is missing is found on the device: no save has reached the site.
  expect(calls()).toEqual([]);

  fill(values);
  if (name === BALCONY) {
    // Spaces inside markup do not count as feedback, so the save is still held back.
    writeToAuthor('<p>&nbsp; &nbsp;</p>');
    expect(await page.form().saveAssessment()).toBe(false);
    writeToAuthor('<p>Well planned.</p>');
  }
  await vi.waitFor(() => expect(countErrors()).toBe(0));
  expect(await page.form().saveAssessment()).toBe(true);
  expect(readAnswers(id)).toMatchObject(answers);
  expect(page.form().hasAssessmentChanged()).toBe(false);
  // With nothing changed since, a save succeeds without sending, which is why the site still
  // counts one call.
  expect(await page.form().saveAssessment()).toBe(true);
  expect(calls()).toHaveLength(1);
});

test('what was typed stays in its form when the workshop takes no more', async () => {
  await open(ANIMAL);
  fill({ peercomment_0: 'Typed' });
  const { instance } = findOpen(ANIMAL).module;
  server.state.records.workshops.find((workshop) => workshop.instance === instance)!.settings.phase = 40;
  // Without this the next reading could be answered from what the app knew before the phase
  // changed.
  await TestBed.inject(AddonModWorkshopProvider).invalidateContent();
  await page.read();
  await fixture.whenStable();
  const typed = () => element.querySelector<HTMLTextAreaElement>('[name=peercomment_0]')?.value;
  expect(typed()).toBe('Typed');
  // After the restart the text can only come from the draft on the device, and it has to bring the
  // form back although assessing is over.
  await restart();
  await open(ANIMAL);
  await vi.waitFor(() => expect(typed()).toBe('Typed'));
});

test.each(['saved', 'opened again'])(
  'what was typed stays with its criterion: the form is %s without one',
  async (how) => {
    const id = await open(ANIMAL);
    fill({ peercomment_0: 'Its legs', peercomment_1: 'Its tail' });
    const { instance } = findOpen(ANIMAL).module;
    // Takes the first criterion out of the form. Were answers matched by place, 'Its legs' would
    // now show under the criterion that 'Its tail' belongs to.
    server.state.records.workshopCriteria.find((criterion) => criterion.instance === instance)!.instance = 0;
    if (how === 'saved') {
      // The failed save makes the form read its criteria again, and the typed answers are laid
      // onto those that are left.
      expect(await page.form().saveAssessment()).toBe(false);
    } else {
      await restart();
      await open(ANIMAL);
    }
    const typed = () =>
      [...element.querySelectorAll<HTMLTextAreaElement>('[name^=peercomment]')].map(({ value }) => value);
    await vi.waitFor(() => expect(typed()).toEqual(['Its tail']));
    expect(await page.form().saveAssessment()).toBe(true);
    expect(readAnswers(id)).toMatchObject([{ peercomment: 'Its tail' }]);
  },
);

test('what was typed waits in the workshop once somebody else assesses the submission', async () => {
  const assessmentId = await open(ANIMAL);
  const { id: moduleId, courseid: courseId, instance } = findOpen(ANIMAL).module;
  fill({ peercomment_0: 'Its legs' });
  const assessment = server.state.records.workshopAssessments.find(({ id }) => id === assessmentId)!;
  // From here on the learner no longer reviews this submission, so the draft has no form to return
  // to.
  assessment.reviewerid = MARTA;
  await restart();
  const { nav } = TestBed.createComponent(CorePageStack).componentInstance;
  const { submissionid: submissionId } = assessment;
  await nav.setRoot('AddonModWorkshopSubmissionPage', { moduleId, courseId, submissionId, assessmentId });
  const findRefused = () => TestBed.inject(AddonModWorkshopAssessmentSync).getRefused(instance);
  await vi.waitFor(async () => expect(await findRefused()).toHaveLength(1));
  const [refused] = await findRefused();
  expect(refused.text).toContain('Its legs');
  // Given back to the learner, the work can be sent, but its second criterion was never filled in.
  // It is refused for that reason instead and must stay in the list, not vanish.
  assessment.reviewerid = LENA;
  await refused.sendAgain();
  expect(await findRefused()).toMatchObject([{ reason: 'Please say something about each criterion.' }]);
});

test('an unknown strategy shows its name and no form', async () => {
  await open(ANIMAL, 'relay');
  expect(element.textContent).toContain('addon.mod_workshop.assessmentstrategynotsupported');
  expect(element.querySelector('textarea, select, input')).toBeNull();
  expect(await page.form().saveAssessment()).toBe(false);
});

test('what was typed stays while its teacher evaluates it, and replaces no newer assessment', async () => {
  const shownHere = { name: 'AssessmentPage', params: {} } as const;
  // Lets the sync name the host page as the place where this assessment is written.
  vi.spyOn(TestBed.inject(AddonModWorkshopAssessmentSync), 'getPage').mockReturnValue(shownHere);
  const id = await open(ANIMAL);
  const first = () => element.querySelector<HTMLTextAreaElement>('[name=peercomment_0]')!;
  const readAnew = async () => {
    await TestBed.inject(AddonModWorkshopProvider).invalidateContent();
    await page.read();
    await fixture.whenStable();
  };
  fill({ peercomment_0: 'Typed', peercomment_1: 'Here' });
  // Fails the next save only: the same save goes through further down.
  server.control('fail', { function: SAVE, error: 'Not now.' });
  expect(await page.form().saveAssessment()).toBe(false);
  // The evaluation changes the teacher's part of the assessment, not the learner's answers, so it
  // must neither push out the typed text nor mark it as an older draft.
  const evaluation = { assessmentid: id, text: '', grade: '', weight: 3 };
  server.control('act', { userid: MARTA, function: 'mod_workshop_save_assessment_evaluation', args: evaluation });
  await readAnew();
  expect([first().value, element.querySelector('core-older-draft core-note')]).toEqual(['Typed', null]);
  expect(await page.form().saveAssessment()).toBe(true);
  expect(readAnswers(id)).toMatchObject([{ peercomment: 'Typed' }, { peercomment: 'Here' }]);

  await fixture.whenStable();
  fill({ peercomment_0: 'Typed again' });
  const { fields } = act('mod_workshop_get_assessment_form', { assessmentid: id });
  const said = fields.flatMap(({ dimensionid }, index) => [
    [`dimensionid__idx_${index}`, dimensionid],
    [`peercomment__idx_${index}`, 'Said elsewhere'],
  ]);
  // Saves as the same learner from elsewhere, which makes the version under the typed text an old
  // one.
  act(SAVE, { assessmentid: id, data: Object.fromEntries(said), feedbackauthor: '' });
  await readAnew();
  expect(first().value).toBe('Typed again');
  // The save is not taken over the newer answers: the form turns to those, and the typed text is
  // offered beside them.
  expect(await page.form().saveAssessment()).toBe(false);
  await vi.waitFor(() => expect(element.textContent).toContain('Said elsewhere'));
  const own = element.querySelector('core-refused-work')!;
  expect(own.textContent).toContain('Typed again');
  // The first button sends the user's own text after all, which then replaces what was said
  // elsewhere.
  own.querySelector('ion-button')!.click();
  await vi.waitFor(() => expect(first().value).toBe('Typed again'));
  expect(readAnswers(id)).toMatchObject([{ peercomment: 'Typed again' }, { peercomment: 'Here' }]);
});
