/*
 * Takes pictures and records video and sound through the capture page of the gallery. Before each
 * test `getUserMedia` is wrapped, so that the tracks it hands out are collected in `window.tracks`
 * and `window.answer` can delay or refuse a request. Most tests open the page with `openCapture`,
 * act, and then look for a result, a message or a cancellation. `expectReleased` reads the
 * collected tracks to see that the devices were let go. Tests that look at the finished file call
 * `keepFiles` first.
 */
import type { Page } from '@playwright/test';
import { dismiss, signIn, waitForServiceWorker } from './app';
import { expect, expectAccessible, test } from './test';

declare global {
  interface Window {
    /** Everything that the browser gave the page. */
    tracks: MediaStreamTrack[];
    /** Set by a test that answers the browser's question itself. */
    answer?: Promise<void>;
  }
}

// The script runs before those of the page, so the app finds the wrapper in place. It runs again
// on each load, which empties `tracks`.
test.beforeEach(async ({ page }) => {
  await page.addInitScript(() => {
    const devices = navigator.mediaDevices;
    // The original has to be kept, or the wrapper would call itself. It is bound because browsers
    // refuse the call without its `MediaDevices` object.
    const open = devices.getUserMedia.bind(devices);
    window.tracks = [];
    devices.getUserMedia = async (wanted) => {
      // Without an answer this goes straight on. A pending promise holds the request back, and a
      // rejected one makes it fail before a device is opened.
      await window.answer;
      const stream = await open(wanted);
      window.tracks.push(...stream.getTracks());
      return stream;
    };
  });
});

/** Pages get the files of this device from the service worker, which comes with the first page. */
async function keepFiles(page: Page): Promise<void> {
  await page.goto('/');
  await waitForServiceWorker(page);
}

async function openCapture(page: Page, button: string): Promise<void> {
  await page.goto('/gallery/capture');
  // Without `exact`, "Video" would also match "Video of 2 seconds".
  await page.getByRole('button', { name: button, exact: true }).click();
}

/** The camera and the microphone were in use, and no longer are. */
async function expectReleased(page: Page): Promise<void> {
  // The set folds equal states together: two ended tracks give ['ended'], while one that is still
  // live adds 'live'. With no track at all the list is empty, which does not pass either.
  const states = () => page.evaluate(() => [...new Set(window.tracks.map(({ readyState }) => readyState))]);
  await expect.poll(states).toEqual(['ended']);
}

/** Plays the recording to its end and gives its length in seconds, and the width of its picture. */
function play(page: Page): Promise<{ length: number; width: number }> {
  return page.getByLabel('Result').evaluate(async (player: HTMLVideoElement) => {
    // Browsers may refuse to play sound that no user asked for, but let muted media start.
    player.muted = true;
    await player.play();
    // A recorded file may not state its length, so `duration` is read only after it has played to
    // the end.
    await new Promise((ended) => player.addEventListener('ended', ended));
    return { length: player.duration, width: player.videoWidth };
  });
}

test('a picture is taken, discarded and taken again', async ({ page }) => {
  await keepFiles(page);
  await openCapture(page, 'Picture');
  await page.getByRole('button', { name: 'Take a picture' }).click();
  await expect(page.getByAltText('The picture you took')).toBeVisible();
  await expectAccessible(page);

  await page.getByRole('button', { name: 'Discard' }).click();
  await expect(page.getByAltText('The picture you took')).toBeHidden();
  await page.getByRole('button', { name: 'Take a picture' }).click();
  await page.getByRole('button', { name: 'Done' }).click();

  await expect(page.getByText(/^tmp\/media\/image_[\d-]+\.jpg$/)).toBeVisible();
  const width = () => page.getByAltText('Result').evaluate((image: HTMLImageElement) => image.naturalWidth);
  // The natural width is 0 until the image has loaded, hence the poll.
  await expect.poll(width).toBeGreaterThan(600);
  await expectReleased(page);
});

// The container depends on what the browser can record, so two endings are accepted for each kind.
// Sound has no picture, which gives a `videoWidth` of 0.
for (const { button, action, file, width } of [
  { button: 'Video', action: 'Record a video', file: /^tmp\/media\/video_[\d-]+\.(mp4|webm)$/, width: 640 },
  { button: 'Sound', action: 'Record sound', file: /^tmp\/media\/audio_[\d-]+\.(m4a|weba)$/, width: 0 },
]) {
  test(`${button.toLowerCase()} is recorded, discarded and recorded again`, async ({ page }) => {
    await keepFiles(page);
    await openCapture(page, button);
    const record = page.getByRole('button', { name: action });
    await record.click();
    await expect(page.getByText('00:00:01')).toBeVisible();
    await expectAccessible(page);
    await record.click();
    await page.getByRole('button', { name: 'Discard' }).click();

    await expect(page.getByText('00:00:00')).toBeVisible();
    await record.click();
    await expect(page.getByText('00:00:01')).toBeVisible();
    await record.click();
    await page.getByRole('button', { name: 'Done' }).click();

    await expect(page.getByText(file)).toBeVisible();
    const recording = await play(page);
    expect(recording.width).toBe(width);
    // Recording is stopped soon after the display reaches one second. A length of 2 or more would
    // suggest that the discarded take was still part of it.
    expect(recording.length).toBeGreaterThan(0.8);
    expect(recording.length).toBeLessThan(2);
    await expectReleased(page);
  });
}

test('a recording ends by itself when its time is over', async ({ page }) => {
  await openCapture(page, 'Video of 2 seconds');
  await page.getByRole('button', { name: 'Record a video' }).click();
  // Nothing here stops the recording, so the offer to discard it shows that it ended by itself.
  await expect(page.getByRole('button', { name: 'Discard' })).toBeVisible();
});

test('a recording ends by itself before it is too large for its form', async ({ page }) => {
  await keepFiles(page);
  await openCapture(page, 'Small file');
  await page.getByRole('button', { name: 'Record a video' }).click();
  await page.getByRole('button', { name: 'Record a video', pressed: false }).click();
  await dismiss(page, 'The recording ends here. Files may have up to 293 kB.');
  await page.getByRole('button', { name: 'Done' }).click();
  await expect(page.getByLabel('Result')).toBeVisible();
});

test('a double click that stops a recording does not discard it', async ({ page }) => {
  await openCapture(page, 'Video');
  const record = page.getByRole('button', { name: 'Record a video' });
  await record.click();
  await expect(page.getByText('00:00:01')).toBeVisible();
  // The delay is how long the button is held down in each click. The second click therefore ends
  // at least 150 ms after the first, which leaves time for the recording to stop in between.
  await record.dblclick({ delay: 150 });
  await expect(page.getByRole('button', { name: 'Discard' })).toBeVisible();
});

test('a recording that is stopped at once leaves nothing to review', async ({ page }) => {
  await openCapture(page, 'Sound');
  // The first click starts and the second stops, too soon for anything to be recorded. After the
  // message the button is ready to start again.
  await page.getByRole('button', { name: 'Record sound' }).dblclick();
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(page.getByRole('button', { name: 'Record sound', pressed: false })).toBeVisible();
});

test('closing the app asks first, as long as a recording would be lost', async ({ page }) => {
  // Closes the page as a user would and answers the question with no, so the page stays open for
  // the next step. The wait begins before the closing, or the dialog could be missed. Without
  // `runBeforeUnload` the page would close unasked.
  const close = async () => {
    const asked = page.waitForEvent('dialog');
    await page.close({ runBeforeUnload: true });
    await (await asked).dismiss();
  };
  await openCapture(page, 'Sound');
  const record = page.getByRole('button', { name: 'Record sound' });
  await record.click();
  await expect(page.getByText('00:00:01')).toBeVisible();
  await close();
  await record.click();
  await expect(page.getByRole('button', { name: 'Discard' })).toBeVisible();
  // A finished recording that has not been handed over would be lost too, so the question comes
  // here as well.
  await close();
  await page.getByRole('button', { name: 'Discard' }).click();
  await expect(record).toBeVisible();
  // When the page closes without asking, the wait is rejected, and that becomes false. Both
  // outcomes are handled before the page is closed, so the rejection never goes unhandled.
  const isAsked = page.waitForEvent('dialog').then(
    () => true,
    () => false,
  );
  await page.close({ runBeforeUnload: true });
  expect(await isAsked).toBe(false);
});

test.describe('the devices are let go', () => {
  test('when the user goes back while recording', async ({ page }) => {
    await openCapture(page, 'Video');
    await page.getByRole('button', { name: 'Record a video' }).click();
    await expect(page.getByText('00:00:01')).toBeVisible();
    await page.goBack();
    await dismiss(page, 'Are you sure?', 'Discard');
    await expect(page.getByText('Cancelled')).toBeVisible();
    await expectReleased(page);
  });

  test('when they are allowed after the page was closed', async ({ page }) => {
    await page.goto('/gallery/capture');
    // A function cannot be passed out of the page, so the test keeps a handle to an object that
    // holds it. The promise has to be set before the button asks for the microphone.
    const allow = await page.evaluateHandle(() => {
      let allow = () => {};
      window.answer = new Promise((answered) => (allow = answered));
      return { allow };
    });
    await page.getByRole('button', { name: 'Sound', exact: true }).click();
    await page.getByRole('button', { name: 'Cancel' }).click();
    await expect(page.getByText('Cancelled')).toBeVisible();
    await allow.evaluate(({ allow }) => allow());
    // The tracks arrive only now, after the page was cancelled. The poll waits for them, since an
    // empty list does not count as released.
    await expectReleased(page);
  });

  test('when the account is logged out', async ({ page }) => {
    await page.goto('/');
    await signIn(page);
    await openCapture(page, 'Logged out meanwhile');
    // The test presses nothing from here on: the capture page has to close and report the
    // cancellation without the user.
    await expect(page.getByRole('button', { name: 'Record sound' })).toBeVisible();
    await expect(page.getByText('Cancelled')).toBeVisible();
    await expectReleased(page);
  });
});

test('what was recorded stays when a device is taken away', async ({ page }) => {
  await openCapture(page, 'Video');
  await page.getByRole('button', { name: 'Record a video' }).click();
  await expect(page.getByText('00:00:01')).toBeVisible();
  await page.evaluate(() => {
    const [camera] = window.tracks.filter(({ kind }) => kind === 'video');
    // `stop()` fires no event, unlike a device that is unplugged, so 'ended' is dispatched by
    // hand.
    camera.stop();
    camera.dispatchEvent(new Event('ended'));
  });
  // Discard is offered only if there is something to discard, so the part recorded before the loss
  // was kept. The next recording has to ask for a camera again.
  await page.getByRole('button', { name: 'Discard' }).click();
  await page.getByRole('button', { name: 'Record a video' }).click();
  await expect(page.getByText('00:00:01')).toBeVisible();
});

test('says what to do when the device cannot be used', async ({ page }) => {
  const fail = (name: string) =>
    page.evaluate((name) => {
      window.answer = Promise.reject(new DOMException('', name));
      // Marks the rejection as handled, because nobody may be waiting for it yet. The request that
      // awaits `answer` later still fails with it.
      window.answer.catch(() => {});
    }, name);
  await page.goto('/gallery/capture');
  await fail('NotAllowedError');
  await page.getByRole('button', { name: 'Picture', exact: true }).click();
  await expect(page.getByText("Allow it in your browser's settings")).toBeVisible();
  await expectAccessible(page);

  // The name of each error with a part of the text it should lead to. Each round replaces the
  // answer before trying again, all on the same page.
  const problems = { NotFoundError: "wasn't found", NotReadableError: 'Another program', TypeError: 'this browser' };
  for (const [name, text] of Object.entries(problems)) {
    await fail(name);
    await page.getByRole('button', { name: 'Try again' }).click();
    await expect(page.getByText(text)).toBeVisible();
  }

  // With the answer gone the next try reaches the real device, so earlier failures must not stick.
  await page.evaluate(() => (window.answer = undefined));
  await page.getByRole('button', { name: 'Try again' }).click();
  await expect(page.getByRole('button', { name: 'Take a picture' })).toBeVisible();
});
