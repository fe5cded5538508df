/*
 * Posts files to the app's share address and follows them to the account that keeps them.
 * Depending on who is signed in, they wait for an account, are offered in a question or let the
 * user choose between accounts. The dialogs come one after another, so the helpers confirm one and
 * wait until it has gone before a test goes on. Reloads, changes of account and a clock that is
 * moved on show what becomes of files that nobody has decided about.
 */
import type { Page } from '@playwright/test';
import {
  LEARNER,
  TEACHER,
  connect,
  dismiss,
  expectMainMenu,
  leave,
  signIn,
  storeTwoAccounts,
  typeCredentials,
  waitForServiceWorker,
} from './app';
import { expect, expectAccessible, test } from './test';

/** Sends the files as the system does when the user shares them with the installed app. */
async function share(page: Page, files: Readonly<Record<string, string>>): Promise<void> {
  // The service worker has to be there to take the form; sent earlier, the form would go to the
  // server.
  await waitForServiceWorker(page);
  await sendForm(page, files);
}

/** Any web page can do that, too, with the address of the app. */
async function sendForm(page: Page, files: Readonly<Record<string, string>>, app = ''): Promise<void> {
  // The form is sent from whatever page is open, so a caller on a page of another origin has to
  // hand in the app's address.
  const action = `${app}/share`;
  await page.evaluate(
    ({ files, action }) => {
      const form = Object.assign(document.createElement('form'), { method: 'post', enctype: 'multipart/form-data' });
      form.action = action;
      // Scripts can't build a FileList directly. A DataTransfer makes one that the files property
      // of an input accepts.
      const data = new DataTransfer();
      Object.entries(files).forEach(([name, text]) => data.items.add(new File([text], name)));
      form.append(Object.assign(document.createElement('input'), { type: 'file', name: 'files', files: data.files }));
      // Browsers don't submit a form that is outside the document.
      document.body.append(form);
      form.submit();
    },
    { files, action },
  );
}

/**
 * Parts of the messages are enough, as hasText looks for them anywhere in a dialog.
 */
const ASKED = 'Keep it only if you shared it yourself';
const STORED = 'The file is in your shared files';

/** The message about the next file may come before this one has closed. */
async function confirmStored(page: Page): Promise<void> {
  const message = page.locator('ion-alert').filter({ hasText: STORED }).last();
  // The locator is resolved anew at each use and may mean the next message by then. The id ties
  // the wait below to the one that was confirmed.
  const id = await message.getAttribute('id');
  await message.getByRole('button', { name: 'OK' }).click();
  await expect(page.locator(`#${id}`)).toHaveCount(0);
}

const fileRow = (page: Page, name: string) => page.locator('core-local-file').filter({ hasText: name });

test('a file from another app waits for the first account, and is managed and picked there', async ({ page }) => {
  await page.goto('/');
  await share(page, { 'Pond report.txt': 'Three frogs' });
  await dismiss(page, 'The file you shared waits');
  await connect(page);
  await typeCredentials(page, LEARNER.username, LEARNER.password);
  // The file was sent before there was any account, and is offered as soon as one is signed in.
  await dismiss(page, /Pond report\.txt/, 'Save');
  await confirmStored(page);

  // Three cases in one go: a name that is taken, one with a path in front, and a type that the
  // form further down refuses.
  await share(page, { 'Pond report.txt': 'Five frogs', '../notes.txt': 'Ribbit', 'song.mp3': 'la' });
  // With the s flag, the dots also match line breaks between the names.
  await dismiss(page, /Pond report\.txt.*notes\.txt.*song\.mp3/s, 'Save');
  // Only this name is taken, so the question comes once. One file was stored and three arrive, but
  // one replaces another, which leaves the three that are counted below.
  await dismiss(page, 'Replace it, or store the new one as “Pond report(1).txt”?', 'Replace');
  for (let stored = 0; stored < 3; stored++) {
    await confirmStored(page);
  }
  await expectMainMenu(page);
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'Shared files' }).click();
  await expect(page.locator('core-local-file')).toHaveCount(3);
  await expectAccessible(page);
  await fileRow(page, 'notes.txt').getByRole('button', { name: 'Delete' }).click();
  await dismiss(page, 'Delete “notes.txt”?', 'Delete');
  await fileRow(page, 'Pond report').getByRole('button', { name: 'Edit' }).click();
  // Some systems would take that for the other file, and replace it.
  await page.getByRole('textbox', { name: 'File name' }).fill('Song.mp3');
  await page.getByRole('textbox', { name: 'File name' }).press('Enter');
  await dismiss(page, 'There is already a file called “Song.mp3”');
  // A slash can't stay in a file's name, and the ending is left out here: “Frogs of 24/12” becomes
  // “Frogs of 24_12.txt”.
  await page.getByRole('textbox', { name: 'File name' }).fill('Frogs of 24/12');
  await page.getByRole('textbox', { name: 'File name' }).press('Enter');
  const opened = page.waitForEvent('popup');
  await fileRow(page, 'Frogs of 24_12.txt').getByRole('heading').click();
  // The text comes from the second report, so “Replace” did put the new content in place of the
  // old.
  await expect((await opened).getByText('Five frogs')).toBeVisible();

  await page.goto('/gallery/files');
  const form = page.getByRole('region', { name: 'A form with files' });
  await form.getByRole('button', { name: 'Add a file' }).click();
  await page.getByRole('button', { name: 'Choose a received file' }).click();
  // Two files are left by now, the song and the renamed report, so a count of one shows that the
  // list leaves out what doesn't fit.
  const list = page.locator('page-core-shared-files-list');
  // The form takes no songs.
  await expect(list.locator('core-local-file')).toHaveCount(1);
  await expectAccessible(page);
  await list.getByText('Frogs of 24_12.txt').click();
  await expect(form.getByText('Frogs of 24_12.txt')).toBeVisible();
});

test('while nobody is signed in, the user chooses the account that gets a file', async ({ page, site }) => {
  await page.goto('/');
  await storeTwoAccounts(page, site);
  await share(page, { 'One.txt': '1', 'Two.txt': '2' });
  const choice = page.locator('page-core-shared-files-choose-site');
  await expect(choice.getByText('One.txt')).toBeVisible();
  await expectAccessible(page);
  // The user is asked about one file at a time, so this choice settles One.txt and leaves Two.txt
  // waiting.
  await choice.getByRole('button', { name: TEACHER.name }).click();
  await confirmStored(page);

  // Who leaves without a choice is asked at the next start.
  await expect(choice.getByText('Two.txt')).toBeVisible();
  await choice.getByRole('button', { name: 'Back' }).last().click();
  await expect(choice).toBeHidden();
  await page.reload();
  await expect(choice.getByText('Two.txt')).toBeVisible();
  await choice.getByRole('button', { name: TEACHER.name }).click();
  await confirmStored(page);
  await expect(page.getByRole('button', { name: 'Add' })).toBeVisible();

  await share(page, { 'Three.txt': '3', 'Four.txt': '4', 'Five.txt': '5' });
  await expect(choice.getByText('Three.txt')).toBeVisible();
  // Without exact, this would match “Delete all” as well.
  await choice.getByRole('button', { name: 'Delete', exact: true }).click();
  await expect(choice.getByText('Four.txt')).toBeVisible();
  // Three.txt went alone, so this has to clear both Four.txt and Five.txt.
  await choice.getByRole('button', { name: 'Delete all' }).click();
  await expect(choice).toBeHidden();
  await page.reload();
  // Right after a reload the choice is hidden in any case. Waiting for this button first gives it
  // the time to come up, if it were to.
  await expect(page.getByRole('button', { name: 'Add' })).toBeVisible();
  await expect(choice).toBeHidden();
});

test('what somebody shared is offered to nobody who comes later', async ({ page, site }) => {
  const question = page.getByRole('alertdialog').filter({ hasText: ASKED });
  const choice = page.locator('page-core-shared-files-choose-site');
  // The clock has to be in place before the app loads, so that the app's times and timers follow
  // it when it is moved on.
  await page.clock.install();
  await page.goto('/');
  await signIn(page);
  await share(page, { 'Doctor.txt': '1' });
  await expect(question.getByRole('listitem')).toHaveText(['Doctor.txt']);
  // Escape closes the question without an answer, so the file is still undecided when the learner
  // logs out.
  await page.keyboard.press('Escape');
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByRole('button', { name: 'Log out' }).click();
  await dismiss(page, 'Log out?', 'Log out');

  await signIn(page, TEACHER);
  await share(page, { 'Marks.txt': '2' });
  // The list has to match exactly: Doctor.txt, left behind by the learner, must not be offered to
  // the teacher.
  await expect(question.getByRole('listitem')).toHaveText(['Marks.txt']);
  await question.getByRole('button', { name: 'Save' }).click();
  await confirmStored(page);
  await leave(page, site, TEACHER);

  // Whoever shares something and signs in does so soon.
  await share(page, { 'Ticket.txt': '3' });
  await expect(question.getByRole('listitem')).toHaveText(['Ticket.txt']);
  await page.keyboard.press('Escape');
  // After these fifteen minutes, Ticket.txt must no longer be offered to whoever signs in.
  await page.clock.fastForward('15:00');
  await page.getByRole('button', { name: 'Add' }).click();
  await signIn(page);
  await share(page, { 'Essay.txt': '4' });
  await expect(choice.getByText('Essay.txt')).toBeVisible();
  // That button came up when several files were waiting. Its absence shows that Essay.txt doesn't
  // bring earlier ones along.
  await expect(choice.getByRole('button', { name: 'Delete all' })).toHaveCount(0);
  await choice.getByRole('button', { name: LEARNER.name }).click();
  await confirmStored(page);

  // What is stored in the other account opens with its password only.
  await expectMainMenu(page);
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'Shared files' }).click();
  await expect(fileRow(page, 'Essay.txt')).toBeVisible();
  await expect(page.locator('core-site-picker option')).toHaveText([new RegExp(LEARNER.name)]);
});

test('what a web page sends is kept only when the user says so', async ({ page, site, baseURL }) => {
  const question = page.getByRole('alertdialog').filter({ hasText: ASKED });
  // Counts the files that wait for the current account, in the browser's private file system: the
  // session file gives the id of the account, whose folder holds the inbox. A directory has no
  // length, so its names are gathered one by one.
  const countWaiting = () =>
    page.evaluate(async () => {
      const sites = await (await navigator.storage.getDirectory()).getDirectoryHandle('sites');
      const session = await (await sites.getFileHandle('session')).getFile();
      const account = await sites.getDirectoryHandle(JSON.parse(await session.text()).id);
      const inbox = await account.getDirectoryHandle('inbox');
      const names: string[] = [];
      for await (const name of inbox.keys()) {
        names.push(name);
      }
      return names.length;
    });
  await page.goto('/');
  await signIn(page);
  await waitForServiceWorker(page);

  // The site has another origin than the app, so the form arrives as it would from any other web
  // page.
  await page.goto(`${site.url}/policy`);
  await sendForm(page, { 'Essay &lt;b&gt;.txt': '1', 'gpj.\u202etxt.html': '2', 'x.~part': '3' }, baseURL);
  // The names have to appear as plain text. The first keeps its entities as they were typed. The
  // second holds a character that reverses what follows and would read as gpj.lmth.txt, hiding the
  // real ending, so it becomes an underscore. The last loses the end of “.~part” in the same way.
  await expect(question.getByRole('listitem')).toHaveText(['Essay &lt;b&gt;.txt', 'gpj._txt.html', 'x.~par_']);
  await expectAccessible(page);
  // The question was not answered, so it has to come back after the reload.
  await page.reload();
  await question.getByRole('button', { name: 'Delete' }).click();
  // The question may close before the files are gone from the device, so the count is polled.
  await expect.poll(countWaiting).toBe(0);

  // However much comes, the device does not fill up.
  await page.goto(`${site.url}/policy`);
  // The names run from 0.txt to 119.txt, so none can replace another. Of these 120, 100 are kept
  // and 20 are not.
  const flood = Array.from({ length: 120 }, (_, index) => [`${index}.txt`, 'Buy!']);
  await sendForm(page, Object.fromEntries(flood), baseURL);
  await dismiss(page, 'Not everything arrived');
  await expect(question.getByRole('listitem')).toHaveCount(100);
  await question.getByRole('button', { name: 'Delete' }).click();
  await expect.poll(countWaiting).toBe(0);
  await page.getByRole('tab', { name: 'More' }).click();
  await page.getByRole('button', { name: 'App settings' }).click();
  await page.getByRole('button', { name: 'Shared files' }).click();
  await expect(page.getByText('No shared files yet')).toBeVisible();
});
