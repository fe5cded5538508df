/*
 * These tests call the comment function on a newly created site, as different accounts, and
 * compare what each of them gets back. The first covers an open database entry and the work of one
 * learner, the second an assignment that is graded without names. Both go through the site's
 * control calls, so the checks on access run as they would for a real request.
 */
import { createSite } from '../app';

const [MARTA, DANIEL, LENA, SAMIR] = [1, 2, 3, 4];

test('comments are for those who may open the activity, and those on a learner’s work for few of them', () => {
  const site = createSite();
  const read = (userid: number, name: string, component: string, area: string) => {
    const [module] = site.control('read', { record: 'modules', where: { name } });
    const args = { contextlevel: 'module', instanceid: (module as { id: number }).id, component, itemid: 1, area };
    return site.control('act', { userid, function: 'core_comment_get_comments', args: { ...args, page: 0 } });
  };
  const onFind = (userid: number) => read(userid, 'Our finds', 'mod_data', 'database_entry');
  const onWork = (userid: number) =>
    read(userid, 'Draw a food web', 'assignsubmission_comments', 'submission_comments');

  expect(onFind(SAMIR)).toMatchObject({ total: 4, comments: [{ fullname: 'Lena Hoffmann' }, {}, {}, {}] });
  expect(() => onFind(DANIEL)).toThrow('You are not in this course.');

  // Opens after the first lesson.
  expect(() => onWork(LENA)).toThrow('You may not open this activity yet.');
  // Both learners log a view of the page, since the assignment stays closed without it: the same
  // call by Lena has just thrown.
  [LENA, SAMIR].forEach((userid) =>
    site.control('act', { userid, function: 'mod_page_log_view', args: { pageid: 102 } }),
  );
  expect([onWork(LENA), onWork(MARTA)]).toMatchObject([{ total: 2 }, { total: 2 }]);
  // Samir can open the activity by now, so this refusal comes from the thread belonging to Lena.
  expect(() => onWork(SAMIR)).toThrow('You may not read the comments on the work of others.');
});

test('comments on unsigned work name its author to nobody who grades it', () => {
  const site = createSite();
  const [{ id: moduleid }] = site.control('read', { record: 'modules', where: { name: 'A proof, unsigned' } }) as {
    id: number;
  }[];
  const place = { component: 'assignsubmission_comments', area: 'submission_comments', itemid: 1 };
  // Both comments carry Samir as learnerid, so the thread is about his work; ids 100 and 101
  // follow the order of writing.
  [SAMIR, DANIEL].forEach((userid, index) => {
    const said = { id: 100 + index, moduleid, ...place, learnerid: SAMIR, userid, text: '<p>Yes.</p>', timecreated: 1 };
    site.control('add', { record: 'comments', values: said });
  });
  const args = { contextlevel: 'module', instanceid: moduleid, ...place, page: 0 };
  const read = (userid: number) => site.control('act', { userid, function: 'core_comment_get_comments', args });
  // The whole answer is searched as text, so a name or id in any field would fail the test.
  expect(JSON.stringify(read(DANIEL))).not.toMatch(/Samir|Haddad|"userid":4/);
  expect(read(DANIEL)).toMatchObject({ comments: [{ userid: 0 }, { fullname: 'Daniel Okafor' }] });
  expect(read(SAMIR)).toMatchObject({ comments: [{ userid: SAMIR }, { userid: DANIEL }] });
});
