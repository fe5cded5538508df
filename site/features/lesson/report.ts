/*
 * Turns stored retakes into what teachers and learners read: figures for a whole lesson, or one
 * retake page by page. Grades are worked out again from the steps on each call, so a score that is
 * given later changes them without further work. The two exported functions check the rights
 * themselves, since the helpers below them check nothing. The records are only read.
 */
import type { LessonAnswerCell, LessonAnswerPage, LessonReport, LessonRetake } from '@contract/lesson';
import { roleIn } from '../../course-access';
import { escapeHtml } from '../../escape-html';
import { refuse } from '../../failure';
import type { UserCall } from '../../functions/define';
import { isQuestion, pointsOf, rowsOf, scoreOf } from './marking';
import type { StoredLesson, StoredPage, StoredRetake, StoredStep } from './records';
import { bestGrade, gradeOf, isTeacher, retakesOf } from './retakes';

const TYPES: Readonly<Record<StoredPage['type'], string>> = {
  content: 'Content',
  shortanswer: 'Short answer',
  numerical: 'Number',
  essay: 'Essay',
  multichoice: 'Multiple choice',
  truefalse: 'True or false',
  matching: 'Matching',
};

/** Of the learners of the group, or of all. Without the right only what the user did. */
export function describeReport(call: UserCall, lesson: StoredLesson, groupid: number): LessonReport {
  const { site } = call;
  const { accounts, groups } = site.records;
  const { courseid } = site.records.modules.find(({ instance }) => instance === lesson.id)!;
  const members = groups.find(({ id }) => id === groupid)?.userids;
  // A teacher reads students only, those of the group or all of them with group 0; an unknown
  // group has no members and gives nobody. Others read only their own row, whatever the group.
  const mayRead = ({ id }: { id: number }) =>
    isTeacher(call, lesson)
      ? (groupid === 0 || members?.includes(id)) &&
        roleIn({ site, account: accounts.find((own) => own.id === id)! }, courseid) === 'student'
      : id === call.account.id;
  const learners = accounts
    .filter((account) => mayRead(account) && retakesOf(site, lesson, account.id).length > 0)
    .map((account) => site.personOf(account))
    .sort((one, other) => one.fullname.localeCompare(other.fullname));
  const retakes = learners.flatMap(({ id }) => retakesOf(site, lesson, id));
  // The figures rest on finished retakes, for which `gradeOf` has a grade. Open ones still appear
  // among the attempts of a student.
  const finished = retakes.filter(({ timeend }) => timeend);
  const grades = finished.map((retake) => gradeOf(lesson, retake)!);
  const times = finished.map(({ timestart, timeend }) => timeend - timestart);
  // With nothing finished, spreading 0 adds no fields. This also keeps `average` from dividing by
  // 0 and `Math.max` from giving -Infinity.
  return {
    lessonscored: lesson.pages.some(isQuestion),
    numofattempts: finished.length,
    ...(finished.length && {
      avescore: average(grades),
      highscore: Math.max(...grades),
      lowscore: Math.min(...grades),
      avetime: Math.round(average(times)),
      hightime: Math.max(...times),
      lowtime: Math.min(...times),
    }),
    students: learners.map((person) => ({
      ...person,
      bestgrade: bestGrade(site, lesson, person.id) ?? 0,
      attempts: retakesOf(site, lesson, person.id).map((retake) => ({
        try: retake.retake,
        grade: gradeOf(lesson, retake),
        timestart: retake.timestart,
        timeend: retake.timeend,
      })),
    })),
  };
}

export function describeRetake(call: UserCall, lesson: StoredLesson, userid: number, number: number): LessonRetake {
  // Comes before the search, so a stranger gets the same refusal whether the retake exists or not.
  if (userid !== call.account.id && !isTeacher(call, lesson)) {
    refuse('nopermission', 'You may only read what you did yourself.');
  }
  const retake = retakesOf(call.site, lesson, userid).find((own) => own.retake === number);
  if (!retake) {
    refuse('notfound', 'There is no such attempt.');
  }
  const { earned, total, grade } = scoreOf(lesson, retake);
  // `timeend` is 0 while the retake runs, and then `timetaken` and `completed` are 0 as well.
  const { timestart, timeend } = retake;
  return {
    userstats: {
      grade,
      gradeinfo: timeend ? { earned, total } : undefined,
      timetaken: timeend && timeend - timestart,
      completed: timeend,
    },
    answerpages: lesson.pages.map((page) => describeAnswers(lesson, retake, page)),
  };
}

/**
 * A content page shows its buttons in any case. A question shows cells only if it has a step;
 * without one `answerdata` stays undefined, and `describeScore` is not reached with a missing
 * step.
 */
function describeAnswers(lesson: StoredLesson, retake: StoredRetake, page: StoredPage): LessonAnswerPage {
  const step = retake.steps.findLast(({ pageid }) => pageid === page.id);
  const isContent = !isQuestion(page);
  // Without a step, or with `answerid` 0, nothing is hit and the response stays empty.
  const hit = page.answers.find(({ id }) => id === step?.answerid);
  const buttons = page.answers.map(({ answer }): [string, string] => [
    `<input type="button" value="${escapeHtml(answer)}">`,
    '',
  ]);
  const answers = isContent ? buttons : step && describeCells(page, step);
  return {
    qtype: TYPES[page.type],
    title: page.title,
    contents: page.contents,
    grayout: !retake.seen.includes(page.id),
    isContent,
    isQuestion: !isContent,
    answerdata: answers && {
      answers,
      response: (!isContent && hit?.response) || '',
      score: isContent ? '' : describeScore(lesson, page, step!),
    },
  };
}

function describeCells(page: StoredPage, { data }: StoredStep): [LessonAnswerCell, string][] {
  const { type, answers, multi } = page;
  if (type === 'essay') {
    return [[data['answer'], '']];
  }
  if (type === 'shortanswer' || type === 'numerical') {
    return [[{ isText: true, value: data['answer'] }, '']];
  }
  if (type === 'matching') {
    return rowsOf(page).map(({ id, answer }) => [
      { isSelect: true, content: answer, value: data[`response[${id}]`] ?? '' },
      '',
    ]);
  }
  // Reads the choice back from the field names that `findAnswer` uses: one field for each answer
  // with `multi`, else a single `answerid`.
  return answers.map(({ id, answer, score }) => {
    const checked = multi ? data[`answer[${id}]`] === '1' : data['answerid'] === String(id);
    const name = `${page.id}-${id}`;
    return [{ isCheckbox: true, name, checked, content: answer, highlight: score > 0 }, checked ? 'Chosen' : ''];
  });
}

function describeScore({ settings }: StoredLesson, { type }: StoredPage, step: StoredStep): string {
  if (type === 'essay' && step.score === undefined) {
    return 'Not read yet';
  }
  // Without `customscoring` the points are 1 or 0, so they can serve as the condition.
  return settings.customscoring ? `Points: ${pointsOf(settings, step)}` : pointsOf(settings, step) ? 'Right' : 'Wrong';
}

/**
 * Two decimals: 50, 50 and 100 give 66.67. An empty list would give NaN.
 */
function average(numbers: readonly number[]): number {
  return Math.round((numbers.reduce((sum, value) => sum + value, 0) / numbers.length) * 100) / 100;
}
