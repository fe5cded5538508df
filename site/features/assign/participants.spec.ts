/*
 * Checks what teachers and learners get to read about the participants of an assignment, by
 * calling the site's functions as a given user. The tests change settings directly in the site's
 * records and ask again, which works because answers are computed on each call.
 */
import type { AssignmentGradingSummary, AssignmentParticipant, AssignmentSubmission } from '@contract/assignment';
import type { SiteFunctionName } from '@contract/functions';
import { type Site, createSite } from '../../app';
import { MARTA } from '../../seed/course-plans';
import { ELIF, NOAH, PRIYA, WEATHER_CLASS } from '../../seed/weather-class';

const [WEEK, FORECAST, WIND] = ['One week of weather', 'A forecast, unsigned', 'A map of the wind'];

let site: Site;

// A new site for each test, since some of them change settings that would otherwise leak into the
// next.
beforeEach(() => {
  site = createSite();
});

/**
 * Returns the stored record itself, not a copy, so that a test can change its settings.
 */
const assignmentOf = (task: string) => {
  const { instance } = site.state.records.modules.find(({ name }) => name === task)!;
  return site.state.records.assignments.find((own) => own.instance === instance)!;
};
const ask = (task: string, name: string, userid = MARTA) =>
  site.control('act', {
    userid,
    function: `mod_assign_get_${name}` as SiteFunctionName,
    args: { assignmentid: assignmentOf(task).instance },
  }) as Record<string, never>;
const summaryOf = (task: string): AssignmentGradingSummary => ask(task, 'submission_status')['gradingsummary'];
const submissionsOf = (task: string): AssignmentSubmission[] => ask(task, 'submissions')['submissions'];

test('what was changed after its grade waits for another one', () => {
  expect(summaryOf(WEEK)).toMatchObject({
    participantcount: 11,
    submissiondraftscount: 2,
    submissionssubmittedcount: 6,
    submissionsneedgradingcount: 4,
  });
  expect(submissionsOf(WEEK).find(({ userid }) => userid === PRIYA)).toMatchObject({ gradingstatus: 'notgraded' });
});

test('nothing that a teacher reads names a hidden learner, until the identities are revealed', () => {
  // A function, because the answers have to be read again after the settings have changed.
  const readAll = () =>
    JSON.stringify(
      ['participants', 'submissions', 'user_mappings', 'submission_status'].map((name) => ask(FORECAST, name)),
    );
  const names = WEATHER_CLASS.flatMap(([firstname, lastname]) => [firstname, lastname]);
  // Filtering shows the offending names when the test fails.
  expect(names.filter((name) => readAll().includes(name))).toEqual([]);
  assignmentOf(FORECAST).settings.revealidentities = true;
  // The opposite check proves that the names were hidden before, and not merely absent from the
  // answers.
  expect(names.filter((name) => !readAll().includes(name))).toEqual([]);
});

test('teams are counted, and those who cannot be in one are told of', () => {
  expect(summaryOf(WIND)).toMatchObject({
    participantcount: 4,
    submissionssubmittedcount: 1,
    warnofungroupedusers: false,
  });
  // Learners without a team share the number 0 and count as one team, which makes 4. Now they are
  // left out, and 3 remain.
  assignmentOf(WIND).settings.preventsubmissionnotingroup = true;
  expect(summaryOf(WIND)).toMatchObject({ participantcount: 3, warnofungroupedusers: true });
  const participants: AssignmentParticipant[] = ask(WIND, 'participants')['participants'];
  expect(participants.filter(({ groups }) => !groups?.length).map(({ id }) => id)).toEqual([ELIF]);
});

test.each(['participants', 'user_mappings'])('learners do not read the %s', (name) => {
  expect(() => ask(WEEK, name, NOAH)).toThrow('Only teachers');
});
