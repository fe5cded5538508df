/*
 * Peer assessment in a workshop, from handing in work offline to reading the grades after closing.
 * Teachers and other learners get browser pages of their own, and a teacher's page moves the
 * workshop from phase to phase on the site. A learner's open page is refreshed after such a move
 * before the test looks for its results. One test instead changes the work behind the app's back,
 * to bring two versions into conflict.
 */
import type { Page } from '@playwright/test';
import { type Account, LEARNER, TEACHER, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const POEM = 'A poem for the pond';
const BALCONY = 'A pond of one square metre';
/**
 * The user id that the second test writes as. It has to belong to the learner whom `signIn` takes
 * without an account, since that page must then offer to change the same work.
 */
const LENA = 3;
const SAMIR: Account = { username: 'samir', password: 'samir-learns', name: 'Samir Haddad' };

/** On the site, as teachers do it. */
async function switchPhase(page: Page, title: string, button: string): Promise<void> {
  const workshop = page.locator('addon-mod-workshop-index');
  // The button marked "Now" is the current phase, and pressing it brings up the phases to choose
  // from, where `title` is then picked.
  await workshop.locator('.core-group').first().getByRole('button', { name: 'Now' }).click();
  await page.getByRole('button', { name: title }).last().click();
  // The wait for the popup starts before the click; started afterwards, it could miss a window
  // that opens at once.
  const [site] = await Promise.all([
    page.waitForEvent('popup'),
    workshop.getByRole('button', { name: button }).click(),
  ]);
  await expect(site.getByText(`This workshop is at “${title}” now.`)).toBeVisible();
  await site.close();
  // The site has confirmed the phase in its own window; this waits until the app shows it too, so
  // callers can go on from there.
  await expect(workshop.getByRole('button', { name: title })).toContainText('Now');
}

/**
 * Asks for new data through the app's own menu, without loading the page again as `page.reload`
 * would.
 */
async function refresh(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Refresh' }).click();
}

test('an author hands in without a network, changes the text after a restart, and follows the phases @offline', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  // Locators look their element up at each use, so these three still hold after the reload.
  const workshop = page.locator('addon-mod-workshop-index');
  const title = page.getByLabel('Title');
  const save = page.getByRole('button', { name: 'Save' });
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', POEM);
  await expect(workshop).toContainText("You haven't handed in anything yet.");

  await context.setOffline(true);
  await workshop.getByRole('button', { name: 'Hand in your work' }).last().click();
  await title.fill('The newt');
  await page.getByRole('textbox', { name: 'Your text' }).fill('It folds each egg into a leaf.');
  await page.getByRole('button', { name: 'Add a file' }).click();
  // The promise is kept without `await`, so that it is already listening when the button opens the
  // chooser. Awaiting it here would wait for a click that comes later.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles([{ name: 'Leaf.txt', mimeType: 'text/plain', buffer: Buffer.from('Eleven eggs') }]);
  await expectAccessible(page);
  await save.click();
  await expect(workshop).toContainText('Not sent yet');
  // Nothing has been sent yet, so the title and the file found after this reload come from the
  // device. The title is then changed once more while the work is still waiting.
  await page.reload();
  await workshop.getByRole('button', { name: 'Change your work' }).click();
  await expect(title).toHaveValue('The newt');
  await expect(page.getByText('Leaf.txt').last()).toBeVisible();
  await title.fill('The patient newt');
  await save.click();
  await expect(workshop).toContainText('The patient newt');
  await context.setOffline(false);
  // The mark goes once the work has reached the site. The teacher must not look before that, and
  // must then find the later title together with the file.
  await expect(workshop).not.toContainText('Not sent yet');

  // A page with its own context keeps the teacher's session apart from the learner's.
  const other = await browser.newPage({ baseURL });
  await other.goto('/');
  await signIn(other, TEACHER);
  await openActivity(other, 'Biology', POEM);
  const teachers = other.locator('addon-mod-workshop-index');
  await expect(teachers.getByRole('button', { name: 'The patient newt' })).toContainText(LEARNER.name);
  await teachers.getByRole('button', { name: 'The patient newt' }).click();
  await expect(other.getByRole('button', { name: 'Leaf.txt' })).toBeVisible();
  await other.getByRole('button', { name: 'Back' }).last().click();
  await switchPhase(other, 'Assessing each other', 'Let everybody assess');
  await other.close();

  // The learner's page was open during the change of phase; after the refresh it lists somebody
  // else's work to assess.
  await refresh(page);
  await expect(workshop.getByRole('button', { name: 'The heron waits' })).toContainText('Not assessed');
});

test('an author whose work was changed elsewhere meanwhile finds both versions in sight', async ({ page, site }) => {
  // `instance` is the workshop's own id, which the submission function takes as `workshopid`.
  const [{ instance }] = (await site.control('read', { record: 'modules', where: { name: POEM } })) as {
    instance: number;
  }[];
  // Calls the site's function as the learner, past the app, so the open page knows nothing of the
  // change. `args` is spread last and could replace the default content. Forty paragraphs make the
  // work long, which gives the check that "Keep mine" is in the viewport something to prove.
  const act = (name: 'add' | 'update', args: object) =>
    site.control('act', {
      userid: LENA,
      function: `mod_workshop_${name}_submission`,
      args: { content: '<p>It waits.</p>'.repeat(40), ...args },
    });
  const { submissionid } = (await act('add', { workshopid: instance, title: 'The heron' })) as { submissionid: number };
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', POEM);
  await page.getByRole('button', { name: 'Change your work' }).click();
  await page.getByLabel('Title').fill('The grey heron');
  // This must fall between opening the form and saving it: the form then rests on "The heron"
  // while the site already has "The patient heron", and saving "The grey heron" meets a conflict.
  await act('update', { submissionid, title: 'The patient heron' });
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByRole('button', { name: 'Keep mine' })).toBeVisible();
  // The focus comes back late, since what had it is gone.
  await expect(page.locator('addon-mod-workshop-index :focus')).toHaveCount(1);
  await expect(page.getByRole('button', { name: 'Keep mine' })).toBeInViewport();
});

test('two learners assess each other, and read what the teacher makes of it', async ({
  page,
  context,
  browser,
  baseURL,
}) => {
  // Without an account, `signIn` uses its default learner. The locator for that page's workshop is
  // returned, so that three pages can be told apart below.
  const open = async (own: Page, account?: Account) => {
    await own.goto('/');
    await signIn(own, account);
    await openActivity(own, 'Biology', BALCONY);
    return own.locator('addon-mod-workshop-index');
  };
  // Criteria count from 0, and `option` may be an option's value or its label, which is why both
  // "10" and "On Saturday" work.
  const grade = (own: Page, criterion: number, option: string) =>
    own.getByLabel('Grade').nth(criterion).selectOption(option);
  const readAssessment = (own: Page, { name }: Account) =>
    own.locator('[addon-mod-workshop-assessment]').getByRole('button', { name }).last().click();
  const save = (own: Page) => own.getByRole('button', { name: 'Save' }).click();
  const [other, teachers] = [await browser.newPage({ baseURL }), await browser.newPage({ baseURL })];
  // The three can sign in at the same time because each page has its own context.
  const [workshop, ofOther, ofTeacher] = await Promise.all([open(page), open(other, SAMIR), open(teachers, TEACHER)]);

  // "Three buckets" is Samir's work and "A bathtub with a beach" is the learner's own, so each
  // assesses the other's.
  await workshop.getByRole('button', { name: 'Three buckets' }).click();
  await grade(page, 0, '10');
  await grade(page, 1, '5');
  // Offline before the first save: the third criterion has no grade yet, and the form must say so
  // without the site. With the grade chosen, the second save is kept as "Not sent yet".
  await context.setOffline(true);
  await save(page);
  await expect(page.getByText('Choose a grade.')).toBeVisible();
  await grade(page, 2, 'On Saturday');
  await page.getByRole('textbox', { name: 'Feedback for the author' }).fill('I have a plank.');
  await expectAccessible(page);
  await save(page);
  await expect(workshop.getByRole('button', { name: 'Three buckets' })).toContainText('Not sent yet');
  await ofOther.getByRole('button', { name: 'A bathtub with a beach' }).click();
  await grade(other, 0, '0');
  await save(other);
  await expect(ofOther.getByRole('button', { name: 'A bathtub with a beach' })).toBeVisible();
  await context.setOffline(false);
  // The assessment has to reach the site before the teacher closes the workshop.
  await expect(workshop).not.toContainText('Not sent yet');

  await ofTeacher.getByRole('button', { name: 'A bathtub with a beach' }).click();
  await readAssessment(teachers, SAMIR);
  await teachers.getByLabel("Teacher's grade for assessing").selectOption('0');
  await expectAccessible(teachers);
  // Saving also leaves the assessment. The label "Teacher's grade" used next would match
  // "Teacher's grade for assessing" as well if that field were still there.
  await save(teachers);
  await teachers.getByRole('switch', { name: 'Let everybody read this work' }).check();
  await teachers.getByLabel("Teacher's grade").selectOption('19');
  await teachers.getByRole('textbox', { name: 'Feedback for the author' }).fill('The beach is worth it.');
  await expectAccessible(teachers);
  await save(teachers);
  await switchPhase(teachers, 'Closed', 'Close the workshop');

  await refresh(page);
  await workshop.getByRole('button', { name: 'For your work' }).click();
  await workshop.getByRole('button', { name: 'Show more' }).click();
  await expect(page.getByText('The beach is worth it.').last()).toBeVisible();
  await readAssessment(page, SAMIR);
  // The test never types this sentence, so Samir's assessment had it beforehand, and his save with
  // only one grade changed has to keep it.
  await expect(page.getByText('I know where the tub is.')).toBeVisible();
  await refresh(other);
  await expect(ofOther.getByRole('button', { name: 'For assessing others' })).toContainText('/ 5');
  await expect(ofOther.getByRole('button', { name: 'A bathtub with a beach' })).toBeVisible();
  await ofOther.getByRole('button', { name: 'For your work' }).click();
  await ofOther.getByRole('button', { name: 'Show more' }).click();
  await readAssessment(other, LEARNER);
  await expect(other.getByText('I have a plank.')).toBeVisible();
});
