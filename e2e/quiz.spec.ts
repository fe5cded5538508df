/*
 * Takes quizzes from the first question to the review, as a user sees them, and checks with
 * site.control what the site has stored. Several tests first rewrite the quiz or its attempts on
 * the site, which has to happen before the app opens them. The app saves answers when the user
 * moves on, keeps them on the device while there is no network and sends them later. The last test
 * lets two devices work on one attempt, where a save that would cover unseen work is refused and
 * shown to its author.
 */
import type { Page } from '@playwright/test';
import type { StoredAttempt, StoredQuiz } from '../site/features/quiz/records';
import { dismiss, openActivity, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

// Answers one part of the quiz online and the rest offline, reloads and hands in without a
// network, then waits for the grade and reads the review.
test('a quiz that loses the network in the middle goes on, survives a restart and gets its grade later @offline', async ({
  page,
  context,
}) => {
  const player = page.locator('page-addon-mod-quiz-player');
  const next = player.getByRole('button', { name: 'Next' }).last();
  await page.goto('/');
  await signIn(page);
  // The offline start further down needs this copy, so it must be complete before the network
  // goes.
  await waitForOfflineCopy(page);
  await openActivity(page, 'Biology', 'Whose eggs are these?');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  await player.getByRole('radio', { name: 'A common frog’s' }).check();
  await expectAccessible(page);
  await next.click();
  // The first box of this question is ticked online and the second offline, so the answer is
  // spread over both states.
  await player.getByRole('checkbox', { name: 'Frogs' }).check();

  await context.setOffline(true);
  await player.getByRole('checkbox', { name: 'Newts' }).check();
  await player.getByRole('combobox', { name: 'Common toad' }).selectOption('stems, wound around them');
  await next.click();
  await player.getByRole('textbox', { name: 'Answer' }).first().fill('tadpole');
  await expect(player).toContainText('Your answers are safe on this device');
  await next.click();
  await expect(player).toContainText('Before you hand in');
  // Without a network, the page as well as the attempt has to come back from the device.
  await page.reload();
  await expect(player.getByRole('textbox', { name: 'Answer' }).first()).toHaveValue('tadpole');
  // Goes back page by page to see that answers from before the reload are kept on pages other than
  // the one that was open.
  await player.getByRole('button', { name: 'Previous' }).first().click();
  await expect(player.getByRole('checkbox', { name: 'Newts' })).toBeChecked();
  await player.getByRole('button', { name: 'Previous' }).last().click();
  // This question was passed over on the first visit; it can still be answered offline.
  await player.getByRole('radio', { name: 'True' }).check();
  await player.getByRole('button', { name: 'Show all questions' }).click();
  await page.getByRole('button', { name: 'Finish…' }).first().click();
  await expect(player.getByRole('listitem').filter({ hasText: 'Answer saved' })).toHaveCount(4);
  await player.getByRole('button', { name: 'Hand in' }).click();
  await dismiss(page, 'Hand in now?', 'Hand in');
  await openActivity(page, 'Biology', 'Whose eggs are these?');
  const index = page.locator('addon-mod-quiz-index');
  await expect(index).toContainText('Finished on this device, not sent yet');

  await context.setOffline(false);
  // No click asks for the grade: the finished attempt is sent once the network is back, and the
  // open page changes by itself.
  await expect(index).toContainText('6.3 / 10.0');
  await expectAccessible(page);

  await index.getByRole('button', { name: 'Attempt 1' }).click();
  await page.getByRole('button', { name: 'Review' }).click();
  const review = page.locator('page-addon-mod-quiz-review');
  const toad = review.getByRole('combobox', { name: 'Common toad' });
  await expect(toad).toHaveAccessibleDescription('Correct');
  await expect(review.getByText('Right answer: A common frog’s')).toBeVisible();
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Show all questions' }).click();
  // With one page at a time the toad question lies on another page and must be hidden. The button
  // after this shows the whole attempt again.
  await page.getByRole('button', { name: 'Show one page at a time' }).last().click();
  await expect(toad).toBeHidden();
  await page.getByRole('button', { name: 'Show all questions' }).click();
  await page.getByRole('button', { name: 'Question 4' }).click();
  // Being visible is not enough here; the jump has to scroll to the question.
  await expect(toad).toBeInViewport();
});

// Makes a stored quiz fifteen times as long and checks that the review draws part of it, yet can
// jump beyond that part.
test('a long review shows at once, and jumps to a question that is not drawn yet', async ({ page, site }) => {
  const quizzes = (await site.control('read', { record: 'quizzes' })) as StoredQuiz[];
  const attempts = (await site.control('read', { record: 'quizAttempts' })) as StoredAttempt[];
  // Only a quiz that was tried twice has an attempt with the number 2, and the review of that
  // attempt is opened below.
  const { instance } = attempts.find(({ attempt }) => attempt === 2)!;
  const { pages } = quizzes.find(({ id }) => id === instance)!;
  // Repeats the list as a whole and flattens one level: two pages a and b become a, b, a, b and so
  // on, 30 in all.
  const lengthen = <Part>(parts: readonly Part[]) => Array.from({ length: 15 }, () => parts).flat();
  await site.control('write', { record: 'quizzes', id: instance, values: { pages: lengthen(pages) } });
  // The attempts must grow in step with the quiz, since each question needs its slot in every
  // attempt.
  for (const { id, slots } of attempts.filter((attempt) => attempt.instance === instance)) {
    await site.control('write', { record: 'quizAttempts', id, values: { slots: lengthen(slots) } });
  }
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Mathematics', 'Warm-up: squares and roots');
  await page.getByRole('button', { name: 'Attempt 2' }).click();
  await page.getByRole('button', { name: 'Review' }).click();
  const questions = page.locator('page-addon-mod-quiz-review addon-mod-quiz-question-card');
  await expect(questions.first()).toBeVisible();
  await page.getByRole('button', { name: 'Show all questions' }).click();
  // There are more than 40 questions, as the jump to 41 shows, so fewer than 40 cards means that
  // the rest is not drawn yet.
  expect(await questions.count()).toBeLessThan(40);
  await page.getByRole('button', { name: 'Question 41' }).click();
  await expect(questions.getByRole('heading', { name: 'Question 41' })).toBeInViewport();
});

// Replaces a quiz by one page with content that is too wide for a phone, and measures it while
// answering and again in the review.
test('wide tables, many choices and long answers fit on a phone, also in the review', async ({ page, site }) => {
  const table = `<table><tr>${'<td>Temperature</td>'.repeat(6)}</tr></table>`;
  const answer = 'where the water is warm enough for the eggs of a common toad';
  const seasons = ['Springtime', 'Summertime', 'Autumn', 'Wintertime', 'None of these'];
  // One page with three questions. The table is the text of the first and also a row to match in
  // the second, and the long answer serves as a choice and as the word for the gap.
  const pages = [
    [
      { type: 'multichoice', text: table, isRow: true, options: seasons.map((text) => ({ text })) },
      { type: 'match', text: '<p>Where?</p>', pairs: [[table, answer]] },
      { type: 'multianswer', text: '<p>It lives [[place]].</p>', gaps: { place: { words: [answer] } } },
    ],
  ];
  // The quiz record is found through its module, because the name that users see is stored there.
  const [{ instance }] = (await site.control('read', {
    record: 'modules',
    where: { name: 'Whose eggs are these?' },
  })) as { instance: number }[];
  await site.control('write', { record: 'quizzes', id: instance, values: { pages } });
  const cards = page.locator('addon-mod-quiz-question-card');
  // Collects the parts of the cards that reach past the right edge of their card or are more than
  // 100 pixels high. An empty list means that everything fits; otherwise the failure shows the
  // elements themselves. It polls because the layout may still move.
  const expectFit = () =>
    expect
      .poll(() =>
        cards.evaluateAll((cards) =>
          cards.flatMap((card) => {
            const edge = card.getBoundingClientRect().right;
            const parts = [...card.querySelectorAll('label, select, .core-wide-content, [role="textbox"]')];
            return parts
              .filter((part) => part.getBoundingClientRect().right > edge || part.clientHeight > 100)
              .map(({ outerHTML }) => outerHTML);
          }),
        ),
      )
      .toEqual([]);
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'Whose eggs are these?');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  await cards.getByRole('radio', { name: 'None of these' }).check();
  await cards.getByRole('combobox').selectOption(answer);
  await cards.getByRole('textbox').fill(answer);
  // Measured after the answers are in, since a long answer can stretch its field.
  await expectFit();
  await page.getByRole('button', { name: 'Next' }).last().click();
  await page.getByRole('button', { name: 'Hand in' }).click();
  await dismiss(page, 'Hand in now?', 'Hand in');
  await page.getByRole('button', { name: 'Attempt 1' }).click();
  await page.getByRole('button', { name: 'Review' }).click();
  // In the review the answer is the text of the element, not the value of a field.
  await expect(cards.getByRole('textbox')).toHaveText(answer);
  await expect(cards.getByRole('textbox')).toHaveAccessibleDescription('Correct');
  await expectFit();
  await expectAccessible(page);
});

test('a password can be typed again, and the end of the time on the site hands in what was typed', async ({
  page,
  site,
}) => {
  // Sets the site's clock an hour apart from the device's, so a time limit reckoned from the
  // device's clock alone would end at the wrong moment.
  await site.control('clock', { seconds: -3600 });
  const quizzes = (await site.control('read', { record: 'quizzes' })) as StoredQuiz[];
  const { id, settings } = quizzes.find((quiz) => quiz.settings.password === 'heron')!;
  // The spread keeps the other settings, the password among them. A limit of 6 is short enough for
  // the test to wait for its end.
  await site.control('write', { record: 'quizzes', id, values: { settings: { ...settings, timelimit: 6 } } });
  const attempts = () =>
    site.control('read', { record: 'quizAttempts', where: { instance: id } }) as Promise<StoredAttempt[]>;
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'One minute at the pond');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  const password = page.getByRole('textbox', { name: 'Quiz password' });
  await password.fill('stork');
  await password.press('Enter');
  await dismiss(page, 'This is not the password of the quiz.');
  // A wrong password must not use up an attempt, so the site has none yet.
  expect(await attempts()).toEqual([]);

  await password.fill('heron');
  await password.press('Enter');
  await page.getByRole('textbox', { name: 'Answer' }).fill('heron');
  // Nothing was clicked after typing. The grade can appear only because the end of the time saved
  // the answer and handed in the attempt.
  await expect(page.locator('addon-mod-quiz-index')).toContainText('2.5 / 10.0');
  expect(await attempts()).toMatchObject([{ state: 'finished' }]);
});

test('two devices answer the same question, and neither replaces what its user had not seen there', async ({
  page: phone,
  browser,
  baseURL,
  site,
}) => {
  // Reads the answer to the last question of the newest attempt from the site, not from either
  // device.
  const answers = async () => {
    const attempts = (await site.control('read', { record: 'quizAttempts' })) as StoredAttempt[];
    return attempts.at(-1)!.slots.at(-1)!.answers['answer'];
  };
  // A context of its own shares no storage with the phone, so the same account works here as on a
  // second device.
  const computer = await (await browser.newContext({ baseURL })).newPage();
  const open = async (device: Page, button: string) => {
    await device.goto('/');
    await signIn(device);
    await openActivity(device, 'Biology', 'Tell us about one animal');
    await device.getByRole('button', { name: button }).click();
  };
  const field = (device: Page) => device.locator('textarea.core-question-textarea');
  const next = (device: Page) => device.getByRole('button', { name: 'Next' }).last().click();
  await open(phone, 'Start the quiz');
  await field(phone).fill('Are you cold?');
  await next(phone);
  await open(computer, 'Go on with the quiz');
  // The computer goes on with the attempt begun on the phone and has to load the answer stored
  // there.
  await expect(field(computer)).toHaveValue('Are you cold?');
  await field(computer).fill('Are you cold in winter?');
  await next(computer);
  await expect(computer.getByText('Before you hand in')).toBeVisible();

  await phone.getByRole('button', { name: 'Question 2' }).click();
  // The phone now shows the computer's text, which is then the last state its user has seen.
  await expect(field(phone)).toHaveValue('Are you cold in winter?');
  await computer.getByRole('button', { name: 'Question 2' }).click();
  await field(computer).fill('Where do you sleep?');
  await next(computer);
  await expect(computer.getByText('Before you hand in')).toBeVisible();
  // The phone moves on without having typed anything. Its older text must not be sent over the
  // computer's new one, as the check of the site shows.
  await next(phone);
  await expect(phone.getByText('Before you hand in')).toBeVisible();
  expect(await answers()).toBe('Where do you sleep?');

  // Both devices open the question in the same state before either one types, which makes the next
  // two answers a real conflict.
  await phone.getByRole('button', { name: 'Question 2' }).click();
  await computer.getByRole('button', { name: 'Question 2' }).click();
  await field(computer).fill('Who sings <best>?');
  await field(phone).fill('Do you <ever> sleep?');
  // The computer saves first, and its summary is awaited, so the phone is sure to come second and
  // be refused.
  await next(computer);
  await expect(computer.getByText('Before you hand in')).toBeVisible();
  await next(phone);
  // The angle brackets show that the refused answer is displayed as text and not read as markup.
  await expect(phone.locator('core-refused-work')).toContainText('Do you <ever> sleep?');
  expect(await answers()).toBe('Who sings <best>?');
  await expectAccessible(phone);
  await phone.getByRole('button', { name: 'View' }).click();
  // View puts the site's answer into the field, so the user can compare it with the refused one.
  await expect(field(phone)).toHaveValue('Who sings <best>?');
  await phone.getByRole('button', { name: 'Keep mine' }).click();
  await expect(phone.locator('core-refused-work')).toBeHidden();
  // Keep mine sends the phone's answer after all; now that its user has seen the other one, it may
  // replace it.
  expect(await answers()).toBe('Do you <ever> sleep?');

  await expect(field(phone)).toHaveValue('Do you <ever> sleep?');
  // Typed but not saved, so this text exists on the phone alone when the computer hands in.
  await field(phone).fill('Do you dream?');
  // What was handed in shows before the site says what comes next.
  await site.control('delay', { function: 'mod_quiz_get_access', milliseconds: 60_000 });
  await computer.getByRole('button', { name: 'Hand in' }).click();
  await dismiss(computer, 'Hand in now?', 'Hand in');
  await expect(computer.getByText('Finished')).toBeVisible();
  await site.control('calm', {});
  // The phone does not yet know that the attempt is over and learns it from the answer to this
  // save.
  await next(phone);
  await dismiss(phone, 'This attempt is finished.');
  // The finished attempt cannot take the text any more, but it still shows on the quiz page, so
  // its user can copy it.
  await expect(phone.locator('addon-mod-quiz-index')).toContainText('Do you dream?');
});
