// Measures how quickly letters show below a long conversation, into which the other one writes meanwhile.
import { controlOf, medians, visit, withProfile } from './browser.js';

const MESSAGES = 2000;
const [LENA, SAMIR] = [3, 4];
const TEXTS = [
  'Yes.',
  'I sat on the bank from eight to nine and wrote down all I heard: frogs, a train, a dog, frogs.',
];
/** Milliseconds between two messages, and between two letters. All of them take longer than three looks at the site. */
const PAUSE = 1500;
const TYPING = 100;
const TYPED = 'The frogs were as loud as ever, and so was the train. '.repeat(3);

/** Gives the time from the slowest key press to the letter on the screen. */
export async function measureTyping(times, app, controlAddress, signIn) {
  const control = controlOf(controlAddress);
  await fillConversation(control);
  const type = () =>
    withProfile((profile) =>
      visit(profile, async (page) => {
        await page.goto(app);
        await signIn(page);
        await page.getByRole('tab', { name: 'Messages' }).click();
        await page.locator('addon-messages-discussions').getByRole('button', { name: 'Samir' }).click();
        await page.locator('core-message').first().waitFor();
        await page.evaluate(loadAll);
        // The browser frees what was scrolled through some seconds later. Where memory is slow, that holds up one key press.
        await page.requestGC();
        await page.evaluate(watchKeys);
        const args = { touserid: LENA, text: TEXTS[1] };
        const writing = setInterval(
          () => control('act', { userid: SAMIR, function: 'core_message_add_message', args }),
          PAUSE,
        );
        await page.locator('.core-send-message-input').pressSequentially(TYPED, { delay: TYPING, timeout: 0 });
        clearInterval(writing);
        return { times: { longest: await page.evaluate(() => globalThis.longestKeyPress) } };
      }),
    );
  return medians(times, type);
}

async function fillConversation(control) {
  const now = Math.floor(Date.now() / 1000);
  for (let id = 10_001; id <= 10_000 + MESSAGES; id++) {
    const [useridfrom, useridto] = id % 3 ? [LENA, SAMIR] : [SAMIR, LENA];
    const timecreated = now - 20_000 + id;
    const values = { id, useridfrom, useridto, text: TEXTS[id % 2], timecreated, timeread: timecreated, deletedby: [] };
    await control('add', { record: 'messages', values });
  }
}

/** Runs in the page: scrolls up until there is nothing older. */
async function loadAll() {
  const list = document.querySelector('core-message-list');
  while (list.querySelector('core-load-more')) {
    list.scrollTop = -list.scrollHeight;
    await new Promise((resolve) => setTimeout(resolve, 20));
  }
}

/** Runs in the page. The browser tells only of events that took longer than 16 ms. */
function watchKeys() {
  globalThis.longestKeyPress = 0;
  new PerformanceObserver((events) => {
    for (const { name, duration } of events.getEntries()) {
      if (/^(key|input|beforeinput)/.test(name)) {
        globalThis.longestKeyPress = Math.max(globalThis.longestKeyPress, duration);
      }
    }
  }).observe({ type: 'event', durationThreshold: 16 });
}
