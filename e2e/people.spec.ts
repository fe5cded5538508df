/*
 * Checks how people appear in a course: by a link to its participants, by its Participants tab,
 * and by the learner's own picture after a new one was uploaded. The long test signs in, waits for
 * the offline copy, visits a classmate, uploads the picture and then looks at it twice with the
 * same helper, first online and then after a reload without a network. The helper starts on the
 * More page and ends there, which is why it can be called again.
 */
import type { Page } from '@playwright/test';
import { LEARNER, openCourse, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const PHOTO = 'src/assets/img/icon-192.png';
/** Of the photo, in pixels. */
const SIZE = 192;

/** Until its picture shows, from the More page. */
async function expectOwnPicture(page: Page): Promise<void> {
  const more = page.locator('page-core-mainmenu-more');
  // Pages left behind can stay in the document, so hidden pictures are filtered out.
  const pictures = page.getByAltText(`Picture of ${LEARNER.name}`).filter({ visible: true });
  const findWidths = () =>
    pictures.evaluateAll((images: HTMLImageElement[]) => images.map((image) => image.naturalWidth));
  await more.getByText(LEARNER.name).click();
  await expect(
    page.locator('page-core-user-profile').getByRole('heading', { name: LEARNER.name, level: 2 }),
  ).toBeVisible();
  // An image that has not loaded has a natural width of 0, so a list of exactly [192] means one
  // visible picture, fully loaded. Polling gives it time to arrive.
  await expect.poll(findWidths).toEqual([SIZE]);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect.poll(findWidths).toEqual([SIZE]);
}

test('a link shows who takes part in a course', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  // The inner address has a question mark and an equals sign of its own, so it is encoded to stay
  // one parameter.
  await page.goto(`/open?url=${encodeURIComponent(`${site.url}/user/index.php?id=2`)}`);
  const participants = page.locator('page-core-user-participants');
  await participants.getByRole('button', { name: 'Samir' }).click();
  await expect(page.locator('page-core-user-profile')).toContainText('Roles: Student');
});

test('learners find their classmates, and show a picture of their own @main @offline', async ({ page, context }) => {
  const profile = page.locator('page-core-user-profile');
  await page.goto('/');
  await signIn(page);
  await waitForOfflineCopy(page);
  await openCourse(page, 'Biology');
  await page.getByRole('tab', { name: 'Participants' }).click();
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Samir' }).click();
  await expect(profile).toContainText('Roles: Student');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Back' }).click();
  await expect(page.getByRole('button', { name: 'Samir' })).toBeVisible();

  await page.getByRole('tab', { name: 'More' }).click();
  await page.locator('page-core-mainmenu-more').getByText(LEARNER.name).click();
  await profile.getByRole('button', { name: 'Change picture' }).click();
  // The wait begins before the click that opens the chooser, as the event could otherwise pass
  // unheard.
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: 'Choose a file' }).click();
  await (await chooser).setFiles(PHOTO);
  await expect(profile.getByRole('img')).toHaveJSProperty('naturalWidth', SIZE);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Back' }).click();
  await expectOwnPicture(page);

  await context.setOffline(true);
  await page.reload();
  await page.getByRole('tab', { name: 'More' }).click();
  await expectOwnPicture(page);
});
