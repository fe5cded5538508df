// Measures a long discussion, from the tap on its row on.
import { controlOf, medians, scrollOn, tap, visit, withProfile } from './browser.js';

const POSTS = 500;
const COURSE = 'Biology';
const FORUM = 'Pond diary';
const TEXT =
  '<p>I sat on the bank from eight to nine and wrote down <em>all</em> I heard: frogs, a train, frogs, a dog, frogs.</p>';
const ROW = 'addon-mod-forum-index .core-row';
const POST = 'addon-mod-forum-post';

/**
 * Gives the time from the tap to the first posts, and for the user who scrolls on at once the longest frame and the number
 * of frames without a post.
 */
export async function measureDiscussion(times, app, controlAddress, signIn) {
  await fillDiscussion(controlOf(controlAddress));
  const open = () =>
    withProfile((profile) =>
      visit(profile, async (page) => {
        await page.goto(app);
        await signIn(page);
        await page.locator('core-courses-course-progress').getByRole('button', { name: COURSE }).first().click();
        await page.locator('core-course-module').getByRole('button', { name: FORUM }).first().click();
        const firstPosts = await tap(page.locator(ROW).first(), POST);
        const { longestFrame, blankFrames } = await page.evaluate(scrollOn, POST);
        return { times: { firstPosts, longestFrame }, blankFrames };
      }),
    );
  return medians(times, open);
}

/** Answers the first discussion of the list so many times. */
async function fillDiscussion(control) {
  const [first] = await (await control('read', { record: 'forumPosts', where: { id: 1 } })).json();
  for (let id = 10_001; id <= 10_000 + POSTS; id++) {
    const message = TEXT.repeat(1 + (id % 4));
    await control('add', { record: 'forumPosts', values: { ...first, id, parent: 1, message, userid: 3 + (id % 3) } });
  }
}
