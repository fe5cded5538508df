/*
 * Answers three questions of a quiz by mouse, by swipe and by taps, and checks that the answers
 * stay where they were put. The questions are worked through in one player, so `gap` means a place
 * of the question that is on the screen. `middle` supplies the points for the swipe and for
 * measuring how far a marker is from its spot. In the end the attempt stored by the site is
 * compared with what was placed.
 */
import type { Locator } from '@playwright/test';
import type { StoredAttempt } from '../site/features/quiz/records';
import { openActivity, signIn, swipe } from './app';
import { expect, expectAccessible, test } from './test';

// Playwright refuses `tap` in a context without touch.
test.use({ hasTouch: true });

/**
 * Measured from the corner of the viewport, so a point goes stale when the page scrolls. A target
 * that is not shown has no box, and this throws.
 */
const middle = async (target: Locator) => {
  const { x, y, width, height } = (await target.boundingBox())!;
  return { x: x + width / 2, y: y + height / 2 };
};

test('items are dragged by mouse and finger or tapped, and stay on their spot when the screen is turned', async ({
  page,
  site,
}) => {
  await page.goto('/');
  await signIn(page);
  await openActivity(page, 'Biology', 'A summer’s day at the pond');
  await page.getByRole('button', { name: 'Start the quiz' }).click();
  const player = page.locator('page-addon-mod-quiz-player');
  const next = player.getByRole('button', { name: 'Next' }).last();
  // Waiting for the slot keeps the next click from coming before the page has changed.
  for (const slot of [4, 6, 9]) {
    await next.click();
    await expect(player.locator(`#addon-mod_quiz-question-${slot}`)).toBeVisible();
  }
  // The colon keeps `Place 1:` from matching a tenth place, and what lies in the gap may follow
  // it.
  const gap = (number: number) => player.getByRole('button', { name: `Place ${number}:` });

  await player.getByRole('button', { name: 'March' }).dragTo(gap(1));
  await expect(gap(1)).toContainText('March');
  await player.getByRole('button', { name: 'clumps' }).tap();
  await gap(2).tap();
  await expect(gap(2)).toContainText('clumps');
  await expectAccessible(page);
  await next.click();

  const iris = player.locator('addon-qtype-ddimageortext');
  const petal = iris.getByRole('button', { name: 'petal' });
  // Near the edges the page would follow the finger.
  await iris.evaluate((question) => question.scrollIntoView());
  // Taken after the scrolling above. If the swipe moved the page, the same point would differ
  // afterwards.
  const before = await middle(iris);
  await swipe(page, await middle(petal), await middle(gap(1)));
  await expect(gap(1)).toContainText('petal');
  expect(await middle(iris)).toEqual(before);

  const cell = player.locator('addon-qtype-ddmarker');
  const picture = cell.getByRole('img');
  const marker = cell.locator('.addon-qtype-picture-layer').getByRole('button', { name: 'Nucleus' });
  /** In pixels of the screen, from where the marker was put. */
  const error = async () => {
    const { x, y, width, height } = (await picture.boundingBox())!;
    const tip = await middle(marker.locator('.pin'));
    // With a picture of 400 by 300 at (10, 100) the spot is (110, 250). A tip at (111, 252) is off
    // by 1 and 2, about 2.2 in all, which is below the limit of 3.
    return Math.hypot(tip.x - x - width / 4, tip.y - y - height / 2);
  };
  await cell.getByRole('button', { name: 'Nucleus' }).tap();
  const { width, height } = (await picture.boundingBox())!;
  await cell.getByRole('button', { name: 'Put the marker' }).tap({ position: { x: width / 4, y: height / 2 } });
  expect(await error()).toBeLessThan(3);
  await page.setViewportSize({ width: 1000, height: 390 });
  // The picture must have grown before the distance is measured again, or the old layout would be
  // checked.
  await expect.poll(async () => (await picture.boundingBox())!.width).toBeGreaterThan(width);
  expect(await error()).toBeLessThan(3);
  await expectAccessible(page);
  const { height: line } = (await marker.boundingBox())!;
  await marker.tap();
  // Two pixels from the right edge, where a long name has the least room and would wrap.
  const edge = (await picture.boundingBox())!.width - 2;
  await cell.getByRole('button', { name: 'Put the marker' }).tap({ position: { x: edge, y: 60 } });
  expect((await marker.boundingBox())!.height, 'the name stays on one line').toBe(line);

  await player.getByRole('button', { name: 'Previous' }).last().click();
  await expect(gap(2)).toContainText('clumps');
  const attempts = (await site.control('read', { record: 'quizAttempts' })) as StoredAttempt[];
  // `slice(8)` leaves slots 9 to 11. Places count from 0 here and from 1 on the screen, so `Place
  // 1` is `place0`, and an unfilled place is an empty string.
  expect(
    attempts
      .at(-1)!
      .slots.slice(8)
      .map(({ answers }) => answers),
  ).toMatchObject([
    { place0: '4', place1: '2', place2: '' },
    { place0: '2' },
    { marker0: expect.stringMatching(/^\d+,\d+$/), marker1: '' },
  ]);
});
