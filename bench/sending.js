// Measures how long answers wait on the device once the network is back.
import { visit, withProfile } from './browser.js';

const ANSWERS = 20;
const FIRST_ID = 5000;
const CHOICE = 'addon-mod-choice-index';
const LIMIT = 60_000;

/** Gives the milliseconds until the site has all answers that were stored in as many activities. */
export function measureSending(app, controlAddress, signIn) {
  const control = async (name, parameters) => {
    const body = JSON.stringify({ control: name, ...parameters });
    return (
      await fetch(controlAddress, { method: 'POST', headers: { 'content-type': 'application/json' }, body })
    ).json();
  };
  return withProfile((profile) =>
    visit(profile, async (page) => {
      await control('reset', {});
      await addChoices(control);
      // Rows are drawn when they are near.
      await page.setViewportSize({ width: 412, height: 4000 });
      await page.goto(app);
      await signIn(page);
      await page.locator('.core-course-link[title^=Biology]').first().click();
      // What was read once is there without a network.
      await eachChoice(page, async () => {});
      await page.context().setOffline(true);
      await eachChoice(page, async (choice) => {
        await choice.locator('input[name=option]').first().check();
        await choice.getByRole('button', { name: 'Save my choice' }).click();
        await choice.locator('core-note.warning').first().waitFor();
      });
      await page.context().setOffline(false);
      const start = performance.now();
      while ((await answered(control)) < ANSWERS && performance.now() - start < LIMIT) {
        await page.waitForTimeout(50);
      }
      return performance.now() - start;
    }),
  );
}

async function addChoices(control) {
  const [module] = await control('read', { record: 'modules', where: { name: 'A name for the heron' } });
  const [choice] = await control('read', { record: 'choices', where: { instance: module.instance } });
  const settings = { ...choice.settings, timeclose: 0 };
  for (let id = FIRST_ID; id < FIRST_ID + ANSWERS; id++) {
    await control('add', { record: 'modules', values: { ...module, id, instance: id, name: `Question ${id}` } });
    await control('add', {
      record: 'choices',
      values: { settings, instance: id, options: [{ id, text: 'Yes', maxanswers: 9 }] },
    });
  }
}

/** How many of the new activities have an answer on the site. */
async function answered(control) {
  const responses = await control('read', { record: 'choiceResponses' });
  return responses.filter(({ optionid }) => optionid >= FIRST_ID).length;
}

async function eachChoice(page, work) {
  for (let id = FIRST_ID; id < FIRST_ID + ANSWERS; id++) {
    await page
      .locator('core-course-module')
      .getByRole('button', { name: `Question ${id}` })
      .click();
    const choice = page.locator(CHOICE);
    await choice.locator('input[name=option]').first().waitFor();
    await work(choice);
    await page.locator('core-back-button').last().click();
    await choice.waitFor({ state: 'detached' });
  }
}
