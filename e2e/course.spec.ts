/*
 * Drives the app in a browser against a site whose data the tests can change, and checks how a
 * course shows its activities, sections, progress and grades. The tests load the root page and
 * sign in, then look for rows on the course page with `row` and act on them as a user would.
 * `site.control` reads and changes what the site holds, delays or refuses its functions, or
 * replaces their answers. What is set before `signIn` is there at the first load; what is set
 * later must reach the app through a refresh, a way back or a new opening. Locators are evaluated
 * on each use, so one constant serves before and after a reload.
 */
import type { Locator, Page } from '@playwright/test';
import { LENA, MARTA } from '../site/seed/course-plans';
import { openCourse, openCourses, openMenuEntry, pullToRefresh, signIn, waitForOfflineCopy } from './app';
import { expect, expectAccessible, test } from './test';

const PAGE = 'How to take a water sample';

/**
 * Matches any row whose text contains the name, and takes the first of them, so that a second
 * match does not break strict mode. The name is looked up anew on each use: once a module is
 * renamed and the page has taken that in, its old name finds nothing.
 */
function row(page: Page, name: string): Locator {
  return page.locator('core-course-module').filter({ hasText: name }).first();
}

test('a learner reads a page, and reads it again without a network @main @offline', async ({ page, context, site }) => {
  await page.goto('/');
  await signIn(page);
  // The copy has to be complete before the network goes, because the reload further down must
  // bring up the whole app without it.
  await waitForOfflineCopy(page);
  await openCourse(page, 'Biology');
  // Holds the state before the page is read. The same row is checked again after the way back,
  // when this condition must be gone.
  await expect(row(page, 'Draw a food web')).toContainText('First complete');
  await expectAccessible(page);

  await row(page, PAGE).getByRole('button', { name: PAGE }).click();
  const text = page.locator('addon-mod-page-index');
  await expect(text).toContainText('Hold the jar upside down');
  await expect(text.getByRole('img', { name: /^The pond/ })).toBeVisible();
  await expectAccessible(page);
  // The app reports the completion on its own time, so the site is asked repeatedly. The length
  // covers all completions on the site: two reports that left two records would fail as well as
  // none.
  await expect.poll(() => site.control('read', { record: 'completions' })).toHaveLength(1);

  await page.getByRole('button', { name: 'Back' }).last().click();
  await expect(row(page, PAGE).getByRole('img', { name: `${PAGE}: complete` })).toBeVisible();
  await expect(row(page, 'Draw a food web')).not.toContainText('First complete');

  await context.setOffline(true);
  // The row is used right after this without opening the course again, so the reload must come
  // back to the course page and not to the start.
  await page.reload();
  await row(page, PAGE).getByRole('button', { name: PAGE }).click();
  await expect(text).toContainText('Hold the jar upside down');
  // An image element can be visible although its file did not load. Its `naturalWidth` is 0 until
  // the picture is decoded, so a value above 0 shows that the picture itself is there without a
  // network.
  await expect
    .poll(() => text.getByRole('img', { name: /^The pond/ }).evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBeGreaterThan(0);
});

test('an activity that a link opens counts as seen, and a closed one says why it is closed', async ({ page, site }) => {
  const modules = (await site.control('read', { record: 'modules' })) as {
    id: number;
    name: string;
    sectionid: number;
  }[];
  // `map` keeps the order of the names, so the first result is the page that can be read and the
  // second the closed one. A name that the site does not have gives undefined and ends the test
  // when the links are built.
  const [seen, closed] = [PAGE, 'The leaf that fed a hundred'].map(
    (name) => modules.find((module) => module.name === name)!,
  );
  const links = [seen, closed].map(
    ({ id, name }) => `<a href="${site.url}/mod/page/view.php?id=${id}">To ${name}</a> `,
  );
  // Both links go into the summary of the section that holds the readable page. This happens
  // before the sign-in, so the first load of the course already has them.
  await site.control('write', { record: 'sections', id: seen.sectionid, values: { summary: links.join('') } });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  await page.getByRole('link', { name: `To ${seen.name}` }).click();
  await expect(page.locator('addon-mod-page-index')).toContainText('Hold the jar upside down');
  await page.getByRole('button', { name: 'Back' }).last().click();
  // The row carries its mark although it was never pressed: the way through the link must complete
  // the activity as the way through the row does.
  await expect(row(page, PAGE).getByRole('img', { name: `${PAGE}: complete` })).toBeVisible();

  await page.getByRole('link', { name: `To ${closed.name}` }).click();
  await expect(page.locator('page-core-course-section').last()).toContainText('Opens on');
});

test('a link to a closed activity far down a section shows its row', async ({ page, site }) => {
  await site.control('fill', { courseid: 2, sections: 1, modules: 30 });
  const name = 'Reading 1.25';
  // The readings exist only after the fill, so the id cannot be read earlier. If no module had
  // this name, taking `id` from the empty list would throw here.
  const [{ id }] = (await site.control('read', { record: 'modules', where: { name } })) as { id: number }[];
  // With `after` set, the activity stays closed until another one is complete, so its link cannot
  // lead to its content and has to lead to its row.
  await site.control('write', { record: 'modules', id, values: { after: 2 } });
  const summary = `<a href="${site.url}/mod/page/view.php?id=${id}">To the reading</a>`;
  await site.control('write', { record: 'sections', id: 1, values: { summary } });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  await page.getByRole('link', { name: 'To the reading' }).click();
  // A row far below the fold counts as visible for Playwright, so only the viewport check proves
  // that the page has scrolled. The exact match leaves out longer texts that merely contain the
  // name.
  await expect(page.getByText(name, { exact: true }).last()).toBeInViewport();
});

test('a tick is set on the site, and a refused one goes back', async ({ page, site }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  // The name of the button changes with its state, from an offer to mark to an offer to take the
  // mark away. The pattern fits both, so the same locator still finds the button after each press.
  const tick = row(page, 'Frogs, toads and newts').getByRole('button', { name: /to mark it|to take the mark/ });
  const progress = page.locator('core-course-format core-progress-bar');
  const before = await progress.innerText();
  await tick.click();
  await expect(tick).toHaveAccessibleName(/: done/);
  await expect(progress).not.toHaveText(before);

  const name = 'core_completion_update_activity_completion_status_manually';
  // Set only after the first tick has gone through. The second press would take the mark away; the
  // site refuses it, so the button must end up as done again once the message is dismissed.
  await site.control('fail', { function: name, error: 'The course is closed.' });
  await tick.click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await expect(tick).toHaveAccessibleName(/: done/);
});

test('names in another script end on their own side, and begin where the others do', async ({ page, site }) => {
  // One name goes to an open row and one to a closed row, so both kinds are measured.
  const names = { open: 'מה ראית?', closed: 'מה ציירת?' };
  await site.control('write', { record: 'modules', id: 1, values: { name: names.open } });
  await site.control('write', { record: 'modules', id: 3, values: { name: names.closed } });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  /** Where the letters of a name stand, from the first to the last. */
  const findLetters = (name: string) =>
    row(page, name)
      .locator('.title span')
      .evaluate(({ firstChild: text }) =>
        Array.from(text!.textContent!, (_, index) => {
          // A range around a single character gives that character's own box, where the span would
          // give only one box for the whole name. The left edges come in the order of the text,
          // not in the order on the screen.
          const range = document.createRange();
          range.setStart(text!, index);
          range.setEnd(text!, index + 1);
          return range.getBoundingClientRect().left;
        }),
      );
  // The left edge of the first letter of a name in Latin script: the line at which the other names
  // must begin too.
  const [start] = await findLetters(PAGE);
  for (const name of Object.values(names)) {
    const letters = await findLetters(name);
    // In a name that runs from right to left the last character stands furthest left, so it is the
    // one that must meet the start of the other names. A precision of 0 allows a difference of
    // less than half a pixel.
    expect(letters.at(-1), name).toBeCloseTo(start, 0);
    // Each character must stand left of the one before it, the question mark included. Laid out
    // from left to right, the name would have its question mark at the right end, and the order
    // would break there.
    expect(letters, name).toEqual(letters.toSorted((one, other) => other - one));
  }
});

test('sections are chosen, and those that are closed say why', async ({ page, site }) => {
  // The name is stored with entities and is looked for below as `<signs>`. It must be decoded
  // once: shown raw it would not match, and read as a tag it would vanish.
  await site.control('write', { record: 'sections', id: 2, values: { name: 'Spring: 5 &lt;signs&gt;' } });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  // Two quick clicks must open one chooser. With two of them the locator below would match twice
  // and fail in strict mode.
  await page.getByRole('button', { name: 'All sections' }).dblclick();
  const chooser = page.locator('page-core-course-section-selector');
  await expect(chooser).toContainText('Opens on');
  await chooser.getByText('Autumn: falling leaves').click();
  // The autumn section is closed, so pressing it must choose nothing and leave the chooser open
  // for the next choice.
  await expect(chooser).toBeVisible();
  await chooser.getByText('Spring: 5 <signs>').click();
  await expect(row(page, 'Frogs, toads and newts')).toBeVisible();
  await expect(row(page, PAGE)).toBeHidden();
  await page.getByRole('button', { name: 'Welcome' }).click();
  await expect(row(page, PAGE)).toBeVisible();
  await page.locator('page-core-course-section').getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Sections' }).click();
  await expect(chooser).toBeVisible();
});

test('the chooser of sections opens at the one that shows', async ({ page, site }) => {
  await site.control('fill', { courseid: 2, sections: 40, modules: 1 });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  const chooser = page.locator('page-core-course-section-selector');
  // Entries are found by their role or by their element, whichever they have. The index counts
  // from 0, so this is the 36th entry, far enough down to be out of sight in a chooser that opens
  // at its top.
  const entry = chooser.getByRole('listitem').or(chooser.locator('ion-item')).nth(35);
  await page.getByRole('button', { name: 'All sections' }).click();
  await expect(entry).not.toBeInViewport();
  await entry.click();
  await expect(chooser).toBeHidden();
  // The button carries the name of the chosen section by now, so it is found by its place and no
  // longer as "All sections".
  await page.locator('core-course-format .chooser').getByRole('button').first().click();
  await expect(entry).toBeInViewport();
});

test('whoever comes back finds what teachers have changed and graded meanwhile', async ({ page, site }) => {
  const where = { name: 'Draw a food web' };
  // Two numbers are needed: `id` names the module for the new name, and `instance` names the
  // assignment for the grade.
  const [{ id, instance }] = (await site.control('read', { record: 'modules', where })) as Record<string, number>[];
  await page.goto('/');
  await signIn(page);
  await openMenuEntry(page, 'Grades');
  await page.getByRole('button', { name: 'Biology' }).click();
  const grade = page.getByRole('row', { name: 'food web' }).getByRole('cell');
  // A list as the expected text also fixes the number of cells: exactly one, and empty.
  await expect(grade).toHaveText(['']);
  // The timeline, the course and a folder are visited before anything changes, so that the app has
  // old data for each of them. The folder stays on top, and going back from it reaches the course
  // without opening it anew.
  await page.getByRole('tab', { name: 'Overview' }).click();
  await page.getByRole('tab', { name: 'Timeline' }).click();
  await expect(page.getByRole('link', { name: where.name })).toBeVisible();
  await openCourse(page, 'Biology');
  await page.getByRole('button', { name: 'Maps and worksheets' }).click();
  await expect(page.locator('addon-mod-folder-index')).toContainText('Packing list');

  await site.control('write', { record: 'modules', id, values: { name: 'Paint a food web' } });
  const given = { userid: LENA, grade: 17, addattempt: false, applytoall: false, outcomes: {}, plugindata: {} };
  const args = { assignmentid: instance, ...given };
  // The grade is given as the teacher through the site's own function, while the new name is
  // written straight into the record. Nothing is pulled after this: going back and changing tabs
  // must be enough to show both.
  await site.control('act', { userid: MARTA, function: 'mod_assign_save_grade', args });
  const back = page.getByRole('button', { name: 'Back' });
  await back.click();
  await expect(row(page, 'Paint a food web')).toBeVisible();
  await back.click();
  await page.getByRole('tab', { name: 'Timeline' }).click();
  await expect(page.getByRole('link', { name: 'Paint a food web' })).toBeVisible();
  await page.getByRole('tab', { name: 'Grades' }).click();
  await expect(grade).toHaveText(['17']);
});

test('two taps open an activity once, and the way back leads to its row', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  const opener = row(page, PAGE).getByRole('button', { name: PAGE });
  const activity = page.locator('addon-mod-page-index');
  await opener.focus();
  await page.keyboard.press('Enter');
  // The second key comes while the activity may still be opening. If it opened another one, the
  // strict locator would find two, or one would remain after the single way back.
  await page.keyboard.press('Enter');
  await expect(activity).toContainText('Hold the jar upside down');
  await page.getByRole('button', { name: 'Back' }).last().press('Enter');
  await expect(activity).toHaveCount(0);
  await expect(opener).toBeFocused();
});

test('who leaves while code comes slowly does not get the activity that was opening', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  let arrive = () => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  // Holds back scripts from now on. It is set after the course has opened, so that only the code
  // for the activity is kept waiting. `arrive` is already the resolver here, because a promise
  // runs its executor at once.
  await page.route(/\.js$/, (route) => arrival.then(() => route.continue()));
  // Waiting starts before the click, as the request could otherwise pass unnoticed. It is awaited
  // before going back, so that the opening is really under way when the user leaves.
  const asked = page.waitForRequest(/\.js$/);
  await row(page, PAGE).getByRole('button', { name: PAGE }).click();
  await asked;
  await page.getByRole('button', { name: 'Back' }).last().click();
  await expect(page.locator('page-core-course-section')).toHaveCount(0);
  arrive();
  // The held code must have arrived before the check. Without this wait the count would be 0
  // simply because nothing could have opened yet.
  await page.waitForLoadState('networkidle');
  await expect(page.locator('addon-mod-page-index')).toHaveCount(0);
});

test('among many courses the user finds one by typing', async ({ page, site }) => {
  const about = { summary: '', category: 1, startdate: 0, enddate: 0, format: 'topics' };
  const courses = ['One', 'Two', 'Three', 'Four', 'Five', 'Six'].map((fullname, id) => ({ id, fullname, ...about }));
  await site.control('answer', { function: 'core_course_get_user_courses', answer: { courses }, times: 9 });
  await page.goto('/');
  await signIn(page);
  await openCourses(page);
  await page.getByRole('button', { name: 'Filter my courses' }).click();
  // The keys go to whatever has the focus, so typing may start only when the field has it. Of the
  // six names only "Five" contains "fi", in whatever case.
  await expect(page.getByPlaceholder('Filter my courses')).toBeFocused();
  await page.keyboard.type('fi');
  await expect(page.locator('core-courses-course-progress')).toHaveText([/Five/]);
});

test('a tick during a refresh leaves what the refresh brings', async ({ page, site }) => {
  const name = 'How we talk about books';
  const [{ id }] = (await site.control('read', { record: 'modules', where: { name } })) as { id: number }[];
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'English');
  await expect(row(page, name)).toBeVisible();
  await site.control('write', { record: 'modules', id, values: { name: 'How we talk' } });
  await site.control('delay', { function: 'core_course_get_sections', milliseconds: 1500 });
  // Requests without a body have no post data, hence the fallback to false. The tick may only
  // follow once this request is out, or it would not fall into the refresh.
  const refresh = page.waitForRequest((request) => request.postData()?.includes('core_course_get_sections') ?? false);
  await pullToRefresh(page, 350);
  await refresh;
  // The row is still found by its old name, so the press has to land within the delay of 1500
  // milliseconds, before the new name arrives.
  await row(page, name)
    .getByRole('button', { name: /to mark it/ })
    .click();
  // One name proves both: "How we talk" came with the refresh, and "done" came from the tick that
  // the late answer must not undo.
  await expect(page.getByRole('button', { name: 'How we talk: done. Tap to take the mark away.' })).toBeVisible();
});

test('a section tells that its download has ended, also when the user was elsewhere', async ({ page, site }) => {
  // The food web stays closed, so that it is not downloaded.
  await site.control('write', { record: 'modules', id: 3, values: { modname: 'page' } });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  await page.locator('page-core-course-section').getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Show download buttons' }).click();
  await page.getByRole('button', { name: 'All sections' }).click();
  const chooser = page.locator('page-core-course-section-selector');
  await chooser.getByText('Welcome').click();

  // Makes the download last long enough to go to another section and come back while it still
  // runs.
  await site.control('delay', { function: 'mod_page_get_pages_by_courses', milliseconds: 1500 });
  const download = page.locator('core-course-section-download');
  await expect(download).toHaveCount(1);
  await download.getByRole('button', { name: 'Download' }).dblclick();
  await page.getByRole('button', { name: 'Spring: first signs' }).click();
  await expect(row(page, 'Frogs, toads and newts')).toBeVisible();
  // The other section must offer its own download, and not show the state of the one that is
  // running for "Welcome".
  await expect(download.getByRole('button', { name: 'Download' })).toBeVisible();
  await page.getByRole('button', { name: 'Welcome' }).click();
  await expect(download.getByLabel('Downloading…')).toBeVisible();
  await expect(download.getByRole('button', { name: 'Refresh' })).toBeVisible();
});

test('a course that is one activity shows it, and an unknown activity leads to the browser', async ({ page, site }) => {
  const [{ id }] = (await site.control('read', { record: 'modules', where: { courseid: 7 } })) as { id: number }[];
  await site.control('write', { record: 'modules', id, values: { after: 2 } });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Art');
  await expect(page.locator('page-core-course-section')).toContainText('First complete');

  // Taking the condition away opens the activity. The course page that is already open must now
  // show its content in place of the reason, after one pull.
  await site.control('write', { record: 'modules', id, values: { after: 0 } });
  await pullToRefresh(page, 350);
  await expect(page.locator('addon-mod-page-index')).toContainText('Which colour was used most');

  await site.control('write', { record: 'modules', id: 1, values: { modname: 'sculpture' } });
  await page.getByRole('button', { name: 'Back' }).last().click();
  await openCourse(page, 'Biology');
  await row(page, 'Pond diary').getByRole('button', { name: 'Pond diary' }).click();
  const unsupported = page.locator('page-core-course-unsupported-module');
  await expect(unsupported).toContainText('The app cannot show this type of activity.');
  // The window is awaited before the click, since the event could otherwise be missed.
  const window = page.waitForEvent('popup');
  await unsupported.getByRole('link', { name: 'Open in browser' }).click();
  await expect((await window).locator('body')).toContainText('Post what you saw at the pond');
});

test('a reload does not change the reason why an activity cannot be shown', async ({ page, site }) => {
  // The type is known to the app but switched off on the site, so the reason differs from the one
  // for an unknown type. After the reload the app must reach the same reason again.
  await site.control('offer', { feature: 'CoreCourseModuleDelegate_AddonModPage', on: false });
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Biology');
  await row(page, PAGE).getByRole('button', { name: PAGE }).click();
  const unsupported = page.locator('page-core-course-unsupported-module');
  await expect(unsupported).toContainText('switched this type of activity off');
  await page.reload();
  await expect(unsupported).toContainText('switched this type of activity off');
});

test('a reloaded course still follows its format', async ({ page }) => {
  await page.goto('/');
  await signIn(page);
  await openCourse(page, 'Art');
  await page.reload();
  await expect(page.locator('addon-mod-page-index')).toContainText('Which colour was used most');
  await page.getByRole('button', { name: 'Menu' }).click();
  await expect(page.getByRole('button', { name: 'Download course' })).toBeVisible();
  // An entry in a menu that never opened would count as hidden too. The check for "Download
  // course" comes first and shows that the menu is there.
  await expect(page.getByRole('button', { name: 'Show download buttons' })).toBeHidden();
});
