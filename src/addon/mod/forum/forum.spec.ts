/*
 * Checks the forum as its users meet it, against a simulated site: who may start discussions, what
 * a download holds, how list and discussion pages follow changes, and what becomes of work that
 * waits on the device. Every test but the last begins with start(), which fills the shared server
 * and site. Tests then steer the site by switching server.reached, by server.control or by editing
 * server.state.records. Some ask the services directly; others mount a CorePageStack and read its
 * DOM, polling with vi.waitFor because pages draw asynchronously.
 */
import { TestBed } from '@angular/core/testing';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import { CoreContentLinksHelperProvider } from '@core/contentlinks/content-links-helper.service';
import { courseFeature } from '@core/course/course.feature';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { CoreFilepoolProvider } from '@core/filepool/filepool.service';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import type { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageStack } from '@core/navigation/page-stack';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreConstants } from '@core/services/constants';
import type { CoreSite } from '@core/sites/site';
import { CoreUserProvider } from '@core/user/user.service';
import { userFeature } from '@core/user/user.feature';
import { DEMO_ACCOUNTS } from '@site/demo-accounts';
import { moduleContext } from '@site/files';
import { startApp } from '@testing/start-app';
import type { TestSite } from '@testing/test-site';
import { type AddonModForumOrder, arrangePosts } from './discussion/arrange-posts';
import { AddonModForumAudiences } from './forum-audience.service';
import { AddonModForumDiscussionSync } from './forum-discussion-sync.service';
import { AddonModForumReplySync } from './forum-reply-sync.service';
import { AddonModForumSyncProvider } from './forum-sync.service';
import { forumFeature } from './forum.feature';
import type { AddonModForumPost } from './forum.records';
import { AddonModForumProvider } from './forum.service';
import { AddonModForumPostForm } from './post-form';

/**
 * Course ids in the demo records. The diary and the field notes are used with 2, the tea forum
 * with 4.
 */
const [BIOLOGY, ENGLISH] = [2, 4];
const CHLOE = 5;
/**
 * moduleOf() finds a forum by these names, so they must match the demo records to the letter.
 */
const [DIARY, FIELD_NOTES, TEA] = ['Pond diary', 'Field notes of our groups', 'Tea and chapters'];

/**
 * Both are replaced by each start(), so a test must not read them before it.
 */
let server: TestSite;
let site: CoreSite;

async function start(account = DEMO_ACCOUNTS.learner): Promise<void> {
  const features = [courseFeature, filepoolFeature, forumFeature, splitViewFeature, userFeature];
  // The parentheses are needed: without them the opening brace would begin a block instead of an
  // assignment to the two variables above.
  ({ server, site } = await startApp(features, { account }));
}

/**
 * Looks the service up at each call, which therefore has to come after start().
 */
const forums = () => TestBed.inject(AddonModForumProvider);
/**
 * The id of the result is the course module's and instance is the forum's; getForum() compares the
 * first, getDiscussions() takes the second. An unknown name yields undefined in spite of the
 * assertion and fails at the caller.
 */
const moduleOf = (name: string) =>
  server.state.records.modules.find((module) => module.modname === 'forum' && module.name === name)!;
const findAudience = async (name: string) => {
  const { courseid, id } = moduleOf(name);
  return TestBed.inject(AddonModForumAudiences).find(await forums().getForum(courseid, id));
};

// The columns are the account, the forum, the names of the groups on offer and whether the user
// may pin. For groups, undefined means that the audience has no list at all, which is not the same
// as an empty one.
test.each([
  ['a learner', DIARY, ['North bank'], false],
  ['a learner', FIELD_NOTES, ['North bank'], false],
  ['a learner', TEA, undefined, false],
  ['a teacher', DIARY, ['core.allparticipants', 'North bank', 'South bank'], true],
  ['a teacher', FIELD_NOTES, ['core.allparticipants', 'North bank', 'South bank'], true],
  ['a teacher', TEA, undefined, true],
])('for whom %s starts discussions in “%s”', async (who, name, names, canPin) => {
  await start(who === 'a teacher' ? DEMO_ACCOUNTS.teacher : DEMO_ACCOUNTS.learner);
  // Groups are taken out to be compared exactly by name and order, while the remaining rights may
  // hold more than the two that are checked.
  const { groups, ...rights } = await findAudience(name);
  expect(groups?.map((group) => group.name)).toEqual(names);
  expect(rights).toMatchObject({ canPin, canCreateAttachments: true });
});

test('a download holds the newest discussions with their files and authors, and the rights to start one', async () => {
  await start();
  const { id, instance } = moduleOf(DIARY);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  await TestBed.inject(CoreCourseModulePrefetchDelegate).prefetchModule(module, BIOLOGY, true);

  // From here on whatever was not stored by the download is rejected, so each answer below proves
  // that the download fetched it.
  server.reached = false;
  // A page holds 10 discussions, so pages 0 and 1 give the 20 expected below.
  const pages = await Promise.all([0, 1].map((page) => forums().getDiscussions(instance, page)));
  const discussions = pages.flatMap((page) => page.discussions);
  expect(discussions).toHaveLength(20);
  const answers = await Promise.all(discussions.map(({ discussion }) => forums().getDiscussionPosts(discussion)));
  const files = answers.flatMap(({ posts }) => posts.flatMap(({ attachments }) => attachments));
  expect(files).toHaveLength(3);
  const pool = TestBed.inject(CoreFilepoolProvider);
  // One file whose path cannot be found rejects the whole Promise.all and so fails the test.
  await Promise.all(files.map(({ fileurl }) => pool.getFilePathByUrl(site.getId(), fileurl)));
  expect(await TestBed.inject(CoreUserProvider).getProfile(CHLOE, BIOLOGY, true)).toMatchObject({ id: CHLOE });
  expect((await findAudience(DIARY)).groups).toHaveLength(1);
  // Page 2 is beyond what the download took, which also shows that the site really is out of
  // reach.
  await expect(forums().getDiscussions(instance, 2)).rejects.toMatchObject({ kind: 'unreachable' });
});

test('a downloaded forum gets old with what others write, and with a changed file', async () => {
  await start();
  const { id, instance } = moduleOf(DIARY);
  const module = await TestBed.inject(CoreCourseProvider).getModule(id);
  const downloads = TestBed.inject(CoreCourseModulePrefetchDelegate);
  const download = () => downloads.prefetchModule(module, BIOLOGY, true);
  // Invalidates before it asks, so that the status takes in what has just changed in the records
  // and does not repeat an earlier one.
  const readStatus = async () => {
    await downloads.invalidateModules([], BIOLOGY);
    return downloads.getModuleStatus(module, BIOLOGY);
  };
  await download();
  expect(await readStatus()).toBe(CoreConstants.DOWNLOADED);
  const { forumPosts, forumDiscussions, files } = server.state.records;
  const { id: discussionid } = forumDiscussions.find((discussion) => discussion.instance === instance)!;
  // Ahead of the site's clock, so that the post and the file below are both newer than the
  // download.
  const later = server.state.now() + 60;
  // Copies a complete record and replaces what matters: an id of its own, a discussion of this
  // forum, another author than the signed-in learner, and the later time.
  forumPosts.push({ ...forumPosts[0], id: 9999, discussionid, userid: CHLOE, created: later });
  expect(await readStatus()).toBe(CoreConstants.STALE);

  // Takes the post away and downloads again, so that only the changed file can make the forum
  // stale the second time.
  forumPosts.pop();
  await download();
  files.push({ ...files[0], contextid: moduleContext(id), area: 'intro', timemodified: later });
  expect(await readStatus()).toBe(CoreConstants.STALE);
});

test('an answer that the site refuses later is told where the forum opens', async () => {
  await start();
  const { instance } = moduleOf(DIARY);
  const { id: postid, discussionid, subject } = server.state.records.forumPosts[0];
  const { id: userid } = server.state.records.accounts.find(({ username }) => username === 'lena')!;
  const row = { postid, discussionid, forumid: instance, name: DIARY, courseid: BIOLOGY, subject, userid };
  // With the site out of reach, submit() keeps the answer on the device instead of sending it.
  server.reached = false;
  const message = '<p>Mine was red.</p>';
  await TestBed.inject(AddonModForumReplySync).submit({ ...row, message, options: {}, timecreated: 1 });

  server.reached = true;
  // The discussion is closed while the answer waits, so the site can be reached again but refuses
  // the answer.
  server.control('write', { record: 'forumDiscussions', id: discussionid, values: { locked: true } });
  const sync = TestBed.inject(AddonModForumSyncProvider);
  expect(await sync.getStored(instance)).toHaveLength(1);
  // The result is true although the answer was refused; the refusal itself is found through
  // getRefused(), with the text still there.
  expect(await sync.syncStored(instance)).toBe(true);
  expect(await sync.getRefused(instance)).toMatchObject([{ text: message, reason: expect.stringContaining('closed') }]);
  // The mock keeps a real dialog from opening and from holding up showWarnings().
  const showError = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModal').mockResolvedValue(undefined);
  await sync.showWarnings(instance);
  // Comparing the whole list of calls also proves that the user is told once, not once for each
  // look.
  expect(showError.mock.calls).toEqual([[expect.stringContaining('core.workrefused')]]);
});

test('the list goes on after a page that failed, and keeps what moves to its top meanwhile', async () => {
  await start();
  // Only watched, not replaced: a page that fails to load has to say so in the list and not in a
  // dialog.
  const dialog = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showErrorModalDefault');
  // The simulated page never comes near its end.
  const ends: (() => void)[] = [];
  // Stands in for the browser's observer. Each observer created leaves a function in ends that
  // reports the end of the list as visible, so the test decides when the next page is loaded.
  vi.stubGlobal(
    'IntersectionObserver',
    class {
      constructor(tell: (entries: object[]) => void) {
        ends.push(() => tell([{ isIntersecting: true }]));
      }
      observe(): void {}
      disconnect(): void {}
    },
  );
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  await fixture.componentInstance.nav.setRoot('AddonModForumIndexPage', { module: moduleOf(TEA), courseId: ENGLISH });
  const expectRows = (count: number) =>
    vi.waitFor(() => expect(element.querySelectorAll('.core-row')).toHaveLength(count));
  await expectRows(10);
  server.control('fail', { function: 'mod_forum_get_discussions', error: 'Not now.' });
  // Uses the latest observer, the one that belongs to the list as it stands now.
  ends.at(-1)!();
  const tryAgain = () => element.querySelector<HTMLElement>('core-load-more ion-button');
  await vi.waitFor(() => expect(tryAgain()).toBeTruthy());
  expect(element.querySelector('core-load-more')!.textContent).toContain('Not now.');
  expect(dialog).not.toHaveBeenCalled();
  await expectRows(10);
  // Page 1 is read past the list, which has not shown it yet, to learn which discussion comes
  // last.
  const { discussions } = (await site.read('mod_forum_get_discussions', {
    forumid: moduleOf(TEA).instance,
    page: 1,
    perpage: 10,
  })) as { discussions: { discussion: number }[] };
  const last = discussions.at(-1)!.discussion;
  const { id: postid } = server.state.records.forumPosts.find(({ discussionid }) => discussionid === last)!;
  const answer = { postid, subject: 'Re', message: '<p>Still here.</p>', options: {} };
  // Chloe answers at the site itself, so the app hears nothing of it. Her answer moves the last
  // discussion to the top, from page 1 to page 0.
  server.control('act', { userid: CHLOE, function: 'mod_forum_add_post', args: answer });
  // Without this the retry could be served from the cache and would not meet the new order.
  await forums().invalidateDiscussionsList(moduleOf(TEA).instance);
  tryAgain()!.click();
  // The move pushes the tenth discussion on to page 1. Page 1 then adds only one row that is new,
  // which makes 11; the twelfth is found only if the top of the list is read again as well.
  await expectRows(12);
});

test('what leaves while the user wants to change it stands in the list as sent', async () => {
  await start();
  const { id: userid } = server.state.records.accounts.find(({ username }) => username === 'lena')!;
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  const openList = () =>
    fixture.componentInstance.nav.setRoot('AddonModForumIndexPage', { module: moduleOf(DIARY), courseId: BIOLOGY });
  // Tries again until a row holds the text, as the failing expect inside makes vi.waitFor repeat
  // the search. Callers fetch the row anew each time, since the list may have redrawn it.
  const findRow = (text: string) =>
    vi.waitFor(() => {
      const row = [...element.querySelectorAll<HTMLElement>('.core-split-row')].find((one) =>
        one.textContent.includes(text),
      );
      expect(row).toBeTruthy();
      return row!;
    });
  await openList();
  await findRow('Four newts');
  // The list has been loaded by now, so it can open again from the cache while the new discussion
  // waits beside it.
  server.reached = false;
  const place = { forumid: moduleOf(DIARY).instance, name: DIARY, courseid: BIOLOGY, userid, timecreated: 1 };
  const words = {
    cmid: null,
    subject: 'Frogs',
    message: 'Thirteen',
    options: { discussionsubscribe: true },
    groupid: 1,
  };
  await TestBed.inject(AddonModForumDiscussionSync).submit({ ...place, ...words });
  await openList();
  expect((await findRow('Frogs')).textContent).toContain('core.notsent');

  // The site is back before the click, so the discussion is sent just as the user goes to change
  // it. The notice tells them so.
  server.reached = true;
  const showAlert = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'showAlertTranslated').mockResolvedValue();
  (await findRow('Frogs')).click();
  await vi.waitFor(() => expect(showAlert).toHaveBeenCalledWith('core.notice', 'core.contenteditingsynced'));
  await vi.waitFor(() => expect(element.textContent).not.toContain('core.notsent'));
  // The row is still there under the same subject, now with its author's name as for a discussion
  // on the site.
  expect((await findRow('Frogs')).textContent).toContain('Lena Hoffmann');
});

test('an answer that is sent again in the list is no longer refused in its discussion', async () => {
  await start();
  const { instance } = moduleOf(DIARY);
  const { id: postid, discussionid, subject } = server.state.records.forumPosts[0];
  const { id: userid } = server.state.records.accounts.find(({ username }) => username === 'lena')!;
  const row = { postid, discussionid, forumid: instance, name: DIARY, courseid: BIOLOGY, subject, userid };
  // Closes or reopens the discussion at the site, without the app being told.
  const lock = (locked: boolean) =>
    server.control('write', { record: 'forumDiscussions', id: discussionid, values: { locked } });
  server.reached = false;
  const sync = TestBed.inject(AddonModForumReplySync);
  await sync.submit({ ...row, message: 'Mine was red.', options: {}, timecreated: 1 });
  server.reached = true;
  // Closed before the list opens, so that the waiting answer is refused when the list tries to
  // send it.
  lock(true);
  const fixture = TestBed.createComponent(CorePageStack);
  const element: HTMLElement = fixture.nativeElement;
  const { nav } = fixture.componentInstance;
  await nav.setRoot('AddonModForumIndexPage', { module: moduleOf(DIARY), courseId: BIOLOGY });
  const find = (selector: string) =>
    vi.waitFor(() => {
      const found = element.querySelector<HTMLElement>(selector);
      expect(found).toBeTruthy();
      return found!;
    });
  await find('core-refused-work');
  const [details] = nav.top()!.stacks();
  // Waits for the page that the split view opens beside the list by itself; replacing it earlier
  // could clash with that.
  await vi.waitFor(() => expect(details.pages()).toHaveLength(1));
  await details.replace('AddonModForumDiscussionPage', { discussionId: discussionid });
  await find('addon-mod-forum-post .refused');
  lock(false);
  // Sends the answer again from the list, while the discussion beside it still shows it as
  // refused.
  (await find('core-refused-work ion-button')).click();
  // Nothing reloads the discussion here: the mark has to go, and the sent answer has to appear,
  // through what the list's sending tells it.
  await vi.waitFor(() => expect(element.querySelector('.refused')).toBeNull());
  const discussion = element.querySelector('page-addon-mod-forum-discussion')!;
  await vi.waitFor(() => expect(discussion.textContent).toContain('Mine was red.'));
});

/** Writes an answer to the first answer of a discussion. */
async function writeAnswer(element: HTMLElement): Promise<HTMLTextAreaElement> {
  // Without the rich text editor the form has a plain textarea, whose value a test can set.
  vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'isRichTextEditorEnabled').mockResolvedValue(false);
  const find = (selector: string) =>
    vi.waitFor(() => {
      const found = element.querySelector<HTMLElement>(selector);
      expect(found).toBeTruthy();
      return found!;
    });
  (await find('li .answer')).click();
  const field = (await find('textarea[name]')) as HTMLTextAreaElement;
  field.value = 'Mine was red.';
  // Setting value from a script raises no event, so the form would not learn of the text without
  // this one.
  field.dispatchEvent(new Event('input', { bubbles: true }));
  return field;
}

/**
 * Presses the first button among the form's actions. The field must belong to a form.
 */
function send(field: HTMLTextAreaElement): void {
  field.form!.querySelector<HTMLElement>('.core-actions ion-button')!.click();
}

test('what is written stays in sight when the post that it answers is gone', async () => {
  await start();
  const { forumPosts } = server.state.records;
  // The first post with a parent is an answer; the post that opens a discussion has none and could
  // not be taken away in this manner.
  const { id, discussionid } = forumPosts.find(({ parent }) => parent)!;
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonModForumDiscussionPage', { discussionId: discussionid });
  const element: HTMLElement = fixture.nativeElement;
  const field = await writeAnswer(element);
  // Counted while the form is open, as the base for the comparison after the change.
  const { length } = element.querySelectorAll('li');

  forumPosts.splice(
    forumPosts.findIndex((post) => post.id === id),
    1,
  );
  const { id: userid } = server.state.records.accounts.find(({ username }) => username === 'chloe')!;
  // A second change at the site, which gives the test a sign that the page has really read the
  // posts again.
  const answer = { postid: forumPosts[0].id, subject: 'Re', message: '<p>Still here.</p>', options: {} };
  server.control('act', { userid, function: 'mod_forum_add_post', args: answer });
  // The cache goes first, then the page is told; in the other order it could read the old posts
  // again.
  await forums().invalidateDiscussionPosts(discussionid);
  TestBed.inject(AddonModForumSyncProvider).tellDiscussions(moduleOf(DIARY).instance);
  // One row more, not the same number: Chloe's answer is added, and the deleted post keeps its row
  // because a form is open under it.
  await vi.waitFor(() => expect(element.querySelectorAll('li')).toHaveLength(length + 1));
  // Checks the very element that was typed into, so a form that was drawn anew with the same text
  // would not pass.
  expect([field.isConnected, field.value]).toEqual([true, 'Mine was red.']);
});

test.each(['postgone', 'discussionlocked'])('what was begun can be found after a reload: %s', async (reason) => {
  await start();
  const { forumPosts, forumDiscussions } = server.state.records;
  const { id: postid, discussionid, subject } = forumPosts.find(({ parent }) => parent)!;
  const { id: userid } = server.state.records.accounts.find(({ username }) => username === 'lena')!;
  const row = { postid, discussionid, forumid: moduleOf(DIARY).instance, name: DIARY, courseid: BIOLOGY, subject };
  const words = { message: '<p>Mine was red.</p>', options: {}, userid, timecreated: 1 };
  const sync = TestBed.inject(AddonModForumReplySync);
  // Kept as a draft and never submitted, as if the app had been closed in the middle of writing.
  await sync.store.keepDraft({ ...row, ...words });
  if (reason === 'postgone') {
    forumPosts.splice(
      forumPosts.findIndex(({ id }) => id === postid),
      1,
    );
  } else {
    forumDiscussions.find(({ id }) => id === discussionid)!.locked = true;
  }
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonModForumDiscussionPage', { discussionId: discussionid });
  const element: HTMLElement = fixture.nativeElement;
  // No form can open for this draft any more, so the page has to show its text as refused.
  await vi.waitFor(() => expect(element.querySelector('.refused')).toBeTruthy());
  expect(element.textContent).toContain('Mine was red.');
  // Refused answers are filed by discussion and user here, and the reason is the key of a
  // translated text that ends in the name of the case.
  expect(await sync.getRefused(sync.getSyncId({ discussionid, userid }))).toMatchObject([
    { reason: `addon.mod_forum.${reason}` },
  ]);
});

test('an answer that waits is told to be refused once its discussion is gone', async () => {
  await start();
  const { discussionid } = server.state.records.forumPosts.find(({ parent }) => parent)!;
  const fixture = TestBed.createComponent(CorePageStack);
  await fixture.componentInstance.nav.setRoot('AddonModForumDiscussionPage', { discussionId: discussionid });
  const element: HTMLElement = fixture.nativeElement;
  const field = await writeAnswer(element);
  // Cut off after the form is open and before it is sent, so the answer stays on the device and
  // shows as unsent.
  server.reached = false;
  send(field);
  await vi.waitFor(() => expect(element.querySelector('.unsent')).toBeTruthy());
  server.reached = true;
  const { records } = server.state;
  // Only the discussion goes; its posts stay in the records.
  records.forumDiscussions = records.forumDiscussions.filter(({ id }) => id !== discussionid);
  // The open page is not touched: it has to learn of the refusal from the sync.
  await TestBed.inject(AddonModForumReplySync).syncAll(site.getId());
  await vi.waitFor(() => expect(element.querySelector('.refused')).toBeTruthy());
  // A refused answer no longer counts as waiting, so the hint about data to send must be gone too.
  expect(element.textContent).not.toContain('core.hasdatatosync');
});

test('under another tab an answer shows, and a form leads to where it is written', async () => {
  await start();
  const { discussionid } = server.state.records.forumPosts.find(({ parent }) => parent)!;
  const tabs = [0, 1].map(() => TestBed.createComponent(CorePageStack));
  const [{ nav }, { nav: otherNav }] = tabs.map(({ componentInstance }) => componentInstance);
  const [element, other] = tabs.map(({ nativeElement }) => nativeElement as HTMLElement);
  // Exactly one of the two stacks is active at a time, like tabs of which one is in front.
  const show = (shown: CoreNavController) => [nav, otherNav].forEach((one) => one.active.set(one === shown));
  // Selecting the first stack brings it to the front, which the last part of the test relies on.
  nav.select = () => show(nav);
  await otherNav.setRoot('AddonModForumDiscussionPage', { discussionId: discussionid });
  // Out of sight a page draws no more rows.
  await vi.waitFor(() => expect(other.querySelectorAll('li')).toHaveLength(2));
  show(nav);
  await nav.setRoot('AddonModForumDiscussionPage', { discussionId: discussionid });
  const field = await writeAnswer(element);
  server.reached = false;
  send(field);
  await vi.waitFor(() => expect(other.textContent).toContain('Mine was red.'));

  server.reached = true;
  const place = { courseId: BIOLOGY, cmId: moduleOf(DIARY).id, forumId: moduleOf(DIARY).instance };
  // Stops the clock, so that the time cannot tell the two openings of the form apart.
  const time = vi.spyOn(Date, 'now').mockReturnValue(1);
  await nav.push('AddonModForumNewDiscussionPage', place);
  await vi.waitFor(() => expect(element.querySelector('textarea')).toBeTruthy());
  show(otherNav);
  await otherNav.push('AddonModForumNewDiscussionPage', place);
  // Asking for the same form under the other tab brings back the tab where it is already open, and
  // the second stack keeps just its discussion.
  await vi.waitFor(() => expect(nav.visible()).toBe(true));
  await vi.waitFor(() => expect(otherNav.pages()).toHaveLength(1));
  time.mockRestore();
});

test('a discussion that waits asks before its form is left with other choices', async () => {
  await start(DEMO_ACCOUNTS.teacher);
  const { id: cmid, instance: forumid } = moduleOf(FIELD_NOTES);
  // Reads the groups while the site can be reached, so that the form can offer them from the cache
  // later.
  await findAudience(FIELD_NOTES);
  server.reached = false;
  const place = { forumid, name: FIELD_NOTES, courseid: BIOLOGY, cmid, userid: site.getUserId(), timecreated: 1 };
  const words = { subject: 'Nets', message: '<p>Two.</p>', options: { discussionsubscribe: true }, groupid: 2 };
  await TestBed.inject(AddonModForumDiscussionSync).submit({ ...place, ...words });
  const confirm = vi.spyOn(TestBed.inject(CoreDomUtilsProvider), 'confirmLeaving').mockResolvedValue(false);
  const fixture = TestBed.createComponent(CorePageStack);
  const { nav } = fixture.componentInstance;
  // Forum and time point to the stored discussion above, which has the same timecreated of 1, so
  // the form opens with its content.
  const params = { courseId: BIOLOGY, cmId: cmid, forumId: forumid, timeCreated: 1 };
  await nav.setRoot('AddonModForumNewDiscussionPage', params);
  // The value 2 shows that the stored group has been filled in; before that a change could be
  // overwritten.
  const group = await vi.waitFor(() => {
    const found = (fixture.nativeElement as HTMLElement).querySelector('select');
    expect(found?.value).toBe('2');
    return found!;
  });
  // Nothing has been changed yet, so leaving needs no question.
  expect(await nav.top()!.canLeave()).toBe(true);
  expect(confirm).not.toHaveBeenCalled();
  group.value = '1';
  group.dispatchEvent(new Event('change'));
  // Another group alone counts as a change. The question is now asked, and the mocked answer is to
  // stay.
  expect(await nav.top()!.canLeave()).toBe(false);
});

test('whoever has read a discussion gets only that one anew', async () => {
  await start();
  const { instance } = moduleOf(DIARY);
  const [one, other] = (await forums().getDiscussions(instance, 0)).discussions.map(({ discussion }) => discussion);
  const read = () => Promise.all([one, other].map((id) => forums().getDiscussionPosts(id)));
  // Puts the posts of both discussions into the cache.
  await read();
  // Ages the forum's list and the posts of this discussion. Their keys end in a # sign, so a
  // prefix for discussion 1 does not also match 12.
  await forums().logDiscussionView(instance, one);
  // Counting starts here; the one call expected below is for the discussion that was read, while
  // the other comes from the cache.
  server.state.calls.clear();
  const [{ posts }] = await read();
  expect(posts.every(({ postread }) => postread)).toBe(true);
  expect(server.state.calls.of('mod_forum_get_posts')).toHaveLength(1);
  // The list was aged as well, or it would still give the old number of unread posts.
  expect((await forums().getDiscussions(instance, 0)).discussions[0].numunread).toBe(0);
});

test('a post that was begun without a text cannot be sent after a restart, either', async () => {
  await start();
  const post = { subject: '', message: null, files: [] };
  // What was kept of the begun post: a subject, but an empty text where the untouched post has
  // null. Neither may count as a text.
  const begun = { ...post, subject: 'Frogs', message: '' };
  const form = new AddonModForumPostForm(TestBed.inject(CoreFileUploaderProvider), post, begun);
  expect(form.canPost()).toBe(false);
  form.change({ message: '<p>In the reeds.</p>' });
  expect(form.canPost()).toBe(true);
});

test('an address of a discussion opens it, whatever else it says', async () => {
  await start();
  const goInSite = vi.spyOn(TestBed.inject(CoreContentLinksHelperProvider), 'goInSite').mockResolvedValue(undefined);
  const links = TestBed.inject(CoreContentLinksDelegate);
  // Only d decides: lang and the part after # are ignored, and the 3 arrives as a number in the
  // page's parameters.
  const [action] = await links.getActionsFor(`${server.address}/mod/forum/discuss.php?lang=en&d=3#p7`);
  await action.action();
  const params = { discussionId: 3 };
  expect(goInSite).toHaveBeenCalledExactlyOnceWith(undefined, 'AddonModForumDiscussionPage', params, site.getId());
});

test('posts stand in three orders, and none gets lost', () => {
  // Holds just the fields that the arranging needs. An id of false is a post that has none from
  // the site.
  const makePost = (id: number | false, parent: number, created: number) =>
    ({ id, parent, created }) as Partial<AddonModForumPost> as AddonModForumPost;
  // Post 1 opens the discussion and is left out of the results. Post 5 answers 99, which is not in
  // the list, and the last one answers post 4.
  const posts = [
    makePost(1, 0, 10),
    makePost(2, 1, 20),
    makePost(3, 1, 30),
    makePost(4, 2, 40),
    makePost(5, 99, 25),
    makePost(false, 4, 50),
  ];
  const arrange = (order: AddonModForumOrder) => arrangePosts(posts, order).map(({ post, depth }) => [post.id, depth]);
  // Sorted by time alone: 20, 25, 30, 40, 50. Post 5 therefore comes before post 3.
  expect(arrange('flat-oldest').map(([id]) => id)).toEqual([2, 5, 3, 4, false]);
  expect(arrange('flat-newest').map(([id]) => id)).toEqual([false, 4, 3, 5, 2]);
  // Depth counts from the answers to the opening post. Post 5 has lost its parent and moves up to
  // depth 0, where its time of 25 puts it between 2 and 3.
  expect(arrange('nested')).toEqual([
    [2, 0],
    [4, 1],
    [false, 2],
    [5, 0],
    [3, 0],
  ]);
  // Each post answers the one before. Post 2 has depth 0, so post 20,000 has 19,998; a function
  // that called itself for each level could run out of stack here.
  const chain = Array.from({ length: 20_000 }, (_, index) => makePost(index + 1, index, index));
  expect(arrangePosts(chain, 'nested').at(-1)).toMatchObject({ post: { id: 20_000 }, depth: 19_998 });
});
