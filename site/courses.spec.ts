/*
 * Checks who may see, open, tick and join what in the courses. Each test starts from a fresh site
 * and calls it as a user through the `act` control; several then change a record or the clock and
 * call again to compare. A refusal shows as a thrown error, which is why such calls are wrapped in
 * functions. The last test also goes through the app's addresses, as files are served there.
 */
import type { SiteAnswer, SiteArgs, SiteFunctionName } from '@contract/functions';
import { type Site, createSite } from './app';

/**
 * Ids in the records that a new site starts with; they have to agree with those.
 */
const [MARTA, LENA, SAMIR, CHLOE] = [1, 3, 4, 5];
const [BIOLOGY, CHEMISTRY] = [2, 6];
const [FORUM, SAMPLE_PAGE, FOOD_WEB, FROGS] = [1, 2, 3, 4];
/**
 * The page's `instance`, which `mod_page_log_view` asks for, while completions go by the module
 * id, 2.
 */
const SAMPLE_INSTANCE = 102;

let site: Site;
beforeEach(() => {
  site = createSite();
});

/**
 * Returns or throws at once, so `toThrow` works without awaiting. The cast picks the answer that
 * belongs to `Name`, which the control's own result type does not tell.
 */
function act<Name extends SiteFunctionName>(userid: number, name: Name, args: SiteArgs<Name>): SiteAnswer<Name> {
  return site.control('act', { userid, function: name, args: { ...args } }) as SiteAnswer<Name>;
}

/**
 * Leaves the modules in, as a test below finds a section by its module.
 */
function sectionsOf(userid: number) {
  const args = { courseid: BIOLOGY, excludemodules: false, excludecontents: true };
  return act(userid, 'core_course_get_sections', args).sections;
}

test('learners see what is meant for them, and why they may not enter yet', () => {
  const names = (userid: number) => sectionsOf(userid).map(({ name }) => name);
  expect(names(MARTA)).toContain('Ideas for next year');
  expect(names(LENA)).not.toContain('Ideas for next year');

  // Unlike the section above, one that is only not open yet is listed, but without its modules and
  // with the reason.
  const autumn = (userid: number) => sectionsOf(userid).find(({ name }) => name.startsWith('Autumn'));
  expect(autumn(LENA)).toMatchObject({ uservisible: false, modules: [] });
  expect(autumn(LENA)?.availabilityinfo).toContain('Opens on');
  expect(autumn(MARTA)).toMatchObject({ uservisible: true, modules: [{ modname: 'page' }] });
});

test('learners read neither the courses of others nor what lies in a hidden section', () => {
  const courses = (userid: number, of: number) =>
    act(userid, 'core_course_get_user_courses', { userid: of }).courses.map(({ id }) => id);
  expect(courses(SAMIR, LENA)).toEqual([]);
  expect(courses(MARTA, LENA)).toContain(BIOLOGY);
  expect(courses(LENA, LENA)).toContain(BIOLOGY);

  const sectionid = sectionsOf(MARTA).find(({ modules }) => modules?.some(({ id }) => id === FROGS))!.id;
  const read = (userid: number) => act(userid, 'core_course_get_module', { moduleid: FROGS });
  expect(read(LENA)).toMatchObject({ id: FROGS });
  // Hides the section only. The module keeps its own `visible`, so Lena's refusal shows that the
  // section counts, too.
  site.control('write', { record: 'sections', id: sectionid, values: { visible: 0 } });
  expect(() => read(LENA)).toThrow();
  expect(read(MARTA)).toMatchObject({ id: FROGS });
});

test('a view completes an activity, which opens the next one and moves the progress', () => {
  const foodWeb = () => act(LENA, 'core_course_get_module', { moduleid: FOOD_WEB });
  const progress = () => act(LENA, 'core_course_get_user_courses', {}).courses[0].progress;
  expect(foodWeb()).toMatchObject({ uservisible: false });
  expect(progress()).toBe(0);

  // With tracking 2 a view sets state 1, and `restrictionOf` takes a state above 0 as done. So
  // this one call opens the next activity.
  act(LENA, 'mod_page_log_view', { pageid: SAMPLE_INSTANCE });
  expect(foodWeb()).toMatchObject({ uservisible: true, availabilityinfo: '' });
  expect(progress()).toBeGreaterThan(0);
  const { statuses } = act(LENA, 'core_completion_get_statuses', { courseid: BIOLOGY });
  expect(statuses).toContainEqual(expect.objectContaining({ cmid: SAMPLE_PAGE, tracking: 2, state: 1 }));
  expect(act(MARTA, 'core_completion_get_statuses', { courseid: BIOLOGY, userid: LENA })).toEqual({ statuses });
});

test('a course that is hidden takes nothing but its own tasks from the overview', () => {
  const courses = () =>
    new Set(act(LENA, 'core_overview_get_events', { limit: 100 }).events.map(({ course }) => course.id));
  const before = courses();
  // Without this the test would also pass if the course had no events to lose.
  expect(before).toContain(BIOLOGY);
  site.control('write', { record: 'courses', id: BIOLOGY, values: { visible: 0 } });
  // Taken out of the earlier set, so that the comparison finds any other course that went or came.
  before.delete(BIOLOGY);
  expect(courses()).toEqual(before);
});

test('only activities that the user ticks can be ticked', () => {
  const tick = (cmid: number) =>
    act(LENA, 'core_completion_update_activity_completion_status_manually', { cmid, completed: 1 });
  expect(tick(FROGS)).toEqual({ status: true });
  // This page is completed by viewing it (tracking 2), so a tick is refused.
  expect(() => tick(SAMPLE_PAGE)).toThrow();
});

test('a course can be joined with its key, and is listed a little later', () => {
  const sections = () =>
    act(CHLOE, 'core_course_get_sections', { courseid: CHEMISTRY, excludemodules: true, excludecontents: true });
  const join = (password: string) =>
    act(CHLOE, 'core_course_add_enrolment', { courseid: CHEMISTRY, instanceid: 1, password });
  const isListed = () => act(CHLOE, 'core_course_get_user_courses', {}).courses.some(({ id }) => id === CHEMISTRY);
  expect(sections).toThrow();
  expect(() => join('')).toThrow('This course needs a key.');
  expect(() => join('radish')).toThrow('This key does not fit.');
  expect(join('cabbage')).toEqual({ status: true });
  expect(sections().sections).toHaveLength(1);
  // The sections open at once, but the list follows only after the site's clock has moved, which
  // saves the test from waiting.
  expect(isListed()).toBe(false);
  site.control('clock', { seconds: 10 });
  expect(isListed()).toBe(true);
});

test('a course refuses whom it has no place for, and lets guests look without taking part', () => {
  const find = (name: string) => site.state.records.courses.find(({ fullname }) => fullname === name)!.id;
  // Gives back a function for `toThrow`. To really join, that function has to be called, as for
  // the chess club below.
  const join = (name: string) => () => {
    const courseid = find(name);
    const { id } = site.state.records.entrances.find((way) => way.courseid === courseid && way.type === 'self')!;
    act(LENA, 'core_course_add_enrolment', { courseid, instanceid: id, password: '' });
  };
  expect(join('Pottery club')).toThrow('All places in this course are taken.');
  expect(join('Orchestra club')).toThrow('This course is not open to you.');

  const chess = find('Chess club');
  const args = { courseid: chess, excludemodules: false, excludecontents: true };
  const [{ id: cmid }] = act(LENA, 'core_course_get_sections', args).sections[0].modules!;
  // Makes the activity one that can be ticked, so that the refusal comes from Lena being a guest.
  site.control('write', { record: 'modules', id: cmid, values: { tracking: 1 } });
  const tick = () => act(LENA, 'core_completion_update_activity_completion_status_manually', { cmid, completed: 1 });
  expect(tick).toThrow('You are not in this course.');
  const participants = () => act(LENA, 'core_user_get_participants', { courseid: chess, from: 0, limit: 9 });
  expect(participants).toThrow('Guests do not see who is in this course.');
  join('Chess club')();
  expect(tick()).toEqual({ status: true });
  expect(participants().total).toBe(2);
});

test('groups are those that the activity allows', () => {
  const groups = (userid: number) =>
    act(userid, 'core_group_get_allowed_groups', { moduleid: FORUM }).groups.map(({ name }) => name);
  expect(groups(SAMIR)).toEqual(['North bank', 'South bank']);
  // Group mode 1 narrows Samir to one group, while the teacher still gets both.
  site.control('write', { record: 'modules', id: FORUM, values: { groupmode: 1 } });
  expect([groups(SAMIR), groups(MARTA)]).toEqual([['South bank'], ['North bank', 'South bank']]);
});

test('files of an activity open for those who may open it', async () => {
  const { contents = [] } = act(LENA, 'core_course_get_module', { moduleid: SAMPLE_PAGE });
  expect(contents.map(({ filename }) => filename)).toEqual(['index.html', 'picture.svg']);
  // `act` makes its own token inside, so a request by address needs one from the token endpoint.
  const { token } = (await (
    await site.app.request('/login/token.php', {
      method: 'POST',
      body: new URLSearchParams({ username: 'lena', password: 'lena-learns', service: 'mobile_app' }),
    })
  ).json()) as { token: string };
  // Called without headers it asks as nobody, which must give 403.
  const status = async (headers = {}) => (await site.app.request(contents[0].fileurl, { headers })).status;
  expect(await status({ authorization: `Bearer ${token}` })).toBe(200);
  expect(await status()).toBe(403);
  const { headers } = await site.app.request(contents[0].fileurl, { headers: { authorization: `Bearer ${token}` } });
  // Looks for the directive only, not for what it permits.
  expect(headers.get('content-security-policy')).toContain('sandbox');
});
