/*
 * Leads a learner through a lesson, from the password to the closing messages. A retake is begun
 * or resumed, its pages are viewed and answered, and it is finished; each call finds it again in
 * `records.lessonRetakes` and changes that object in place. `ways` holds where the last answer or
 * button led and `seen` where the learner has been, and both help decide which page may come next.
 * Whatever offers a page as a button must therefore put it into `ways` too. Stored answers name
 * their retake and are let in by looser rules than live ones.
 */
import type { LessonEnd, LessonPageResult, LessonPageView } from '@contract/lesson';
import { openActivity, roleIn } from '../../course-access';
import { escapeHtml } from '../../escape-html';
import { refuse } from '../../failure';
import type { UserCall } from '../../functions/define';
import type { SiteState } from '../../state';
import { drawPage } from './draw';
import { findAnswer, isAnswered, isQuestion, jumpOf, scoreOf } from './marking';
import type { StoredLesson, StoredPage, StoredRetake, StoredStep } from './records';

/** Seconds after the end in which what was answered until then may still arrive. */
const DELIVERY = 30;
/**
 * What `nextOf` gives after the last page, in place of a page id.
 */
const END = -1;
/**
 * Falsy, so that `|| page.id` turns it into the page itself.
 */
const SAME_PAGE = 0;

/** What came with a stored answer. */
interface Origin {
  /**
   * Missing for a live call, which means whichever retake is open.
   */
  readonly retake?: number;
  /**
   * A time ahead of the site's clock is cut to now.
   */
  readonly timemodified?: number;
}

/** The lesson before its password was asked for. */
export function enterLesson(call: UserCall, lessonid: number): StoredLesson {
  return findLesson(call.site, openActivity(call, 'lesson', lessonid).instance);
}

/**
 * Teachers get in without a password, because `needsPassword` looks at the role first;
 * `checkPassword` alone knows no roles.
 */
export function openLesson(call: UserCall, lessonid: number, password?: string): StoredLesson {
  const lesson = enterLesson(call, lessonid);
  if (needsPassword(call, lesson)) {
    checkPassword(lesson, password);
  }
  return lesson;
}

/**
 * A missing password counts as an empty one, and is refused if the lesson has one.
 */
export function checkPassword({ settings }: StoredLesson, password = ''): void {
  if (settings.password && password !== settings.password) {
    refuse('invalidpassword', 'This is not the password of the lesson.');
  }
}

export function findLesson({ records }: SiteState, instance: number): StoredLesson {
  return records.lessons.find(({ id }) => id === instance)!;
}

export function needsPassword(call: UserCall, lesson: StoredLesson): boolean {
  return lesson.settings.password !== '' && !isTeacher(call, lesson);
}

export function isTeacher(call: UserCall, { id }: StoredLesson): boolean {
  return roleIn(call, openActivity(call, 'lesson', id).courseid) === 'teacher';
}

/**
 * Open and left ones are included, in the order of the records, to which `beginRetake` appends.
 * `findFinished` relies on that order to get the latest.
 */
export function retakesOf({ records }: SiteState, { id }: StoredLesson, userid: number): StoredRetake[] {
  return records.lessonRetakes.filter((retake) => retake.instance === id && retake.userid === userid);
}

/** Nothing until it is finished. */
export function gradeOf(lesson: StoredLesson, retake: StoredRetake): number | undefined {
  return retake.timeend ? scoreOf(lesson, retake).grade : undefined;
}

/** The best finished retake counts. */
export function bestGrade(site: SiteState, lesson: StoredLesson, userid: number): number | undefined {
  // Drops the unfinished ones but keeps a grade of 0, since `??` replaces only what is missing.
  const grades = retakesOf(site, lesson, userid).flatMap((retake) => gradeOf(lesson, retake) ?? []);
  return grades.length ? Math.max(...grades) : undefined;
}

/** The retake in which the user is. */
export function findOpen(call: UserCall, lesson: StoredLesson): StoredRetake | undefined {
  return retakesOf(call.site, lesson, call.account.id).find(({ timeend, isLeft }) => !timeend && !isLeft);
}

/** Whether the user may begin another one. */
export function mayBegin(call: UserCall, lesson: StoredLesson): boolean {
  // A retake that was left counts as taken too.
  const isFirst = !retakesOf(call.site, lesson, call.account.id).length;
  return isFirst || lesson.settings.retake || isTeacher(call, lesson);
}

/** Without a page a timed lesson begins anew, and any other one goes on. */
export function startRetake(call: UserCall, lesson: StoredLesson, pageid?: number): StoredRetake {
  const open = findOpen(call, lesson);
  // With a page id the learner comes back into the middle. Without one, an open retake of a timed
  // lesson is not resumed, and `mayBegin` decides whether another can take its place.
  const goesOn = open && (!lesson.settings.timelimit || pageid !== undefined);
  if (goesOn) {
    requireTime(call, lesson, open);
    return open;
  }
  if (!mayBegin(call, lesson)) {
    refuse('full', 'You can take this lesson only once.');
  }
  return beginRetake(call, lesson, call.site.now());
}

export function findFinished(call: UserCall, lesson: StoredLesson): StoredRetake {
  const finished = retakesOf(call.site, lesson, call.account.id).findLast(({ timeend }) => timeend);
  return finished ?? refuse('notfound', 'There is nothing to review yet.');
}

/**
 * 0 without a time limit, which the callers read as no end.
 */
export function endTime({ settings: { timelimit } }: StoredLesson, { timestart }: StoredRetake): number {
  return timelimit && timestart + timelimit;
}

/** The page as the user sees it now, who may only go where the lesson leads. A finished retake is open in all its parts. */
export function viewPage(call: UserCall, lesson: StoredLesson, pageid: number, review: boolean): LessonPageView {
  const retake = review ? findFinished(call, lesson) : requireOpen(call, lesson);
  const page = findPage(lesson, pageid);
  // Must come before `visit`, which puts the page into `seen` and would so make any page a
  // permitted one.
  if (!review && !isWay(call, lesson, retake, pageid)) {
    refuse('invalidvalue', 'This page cannot be opened from here.');
  }
  if (!review) {
    visit(retake, pageid);
  }
  const step = retake.steps.findLast((own) => own.pageid === pageid);
  // In review `drawPage` is given a step, an empty one if the page was not answered. Live it gets
  // none, even when there is an earlier answer.
  return {
    pagecontent: drawPage(page, review ? (step ?? emptyStep(page)) : undefined),
    page: describePage(page),
    ongoingscore: review ? undefined : tellScore(lesson, retake),
    progress: progressOf(lesson, retake),
    messages: [],
  };
}

export function describePage({ id, contents, type }: StoredPage): LessonPageView['page'] {
  return { id, contents, qtype: type };
}

export function answerPage(
  call: UserCall,
  lesson: StoredLesson,
  pageid: number,
  data: Readonly<Record<string, string>>,
  origin: Origin,
): LessonPageResult {
  // The limit is measured by when the answer was given, not by when it arrived.
  const time = Math.min(origin.timemodified ?? call.site.now(), call.site.now());
  // For a stored answer this may begin the next retake, with the time of that answer as its start,
  // so the time can only be checked afterwards.
  const retake = requireOpen(call, lesson, { ...origin, timemodified: time });
  requireTime(call, lesson, retake, time);
  const page = findPage(lesson, pageid);
  // Without a network the learner went where the lesson led then, and knew nothing of other devices.
  if (origin.retake === undefined && !isWay(call, lesson, retake, pageid)) {
    refuse('invalidvalue', 'This page cannot be answered from here.');
  }
  visit(retake, pageid);
  return isQuestion(page)
    ? answerQuestion(lesson, retake, page, data, time)
    : { newpageid: pressButton(retake, page, data) };
}

/** Goes through a finished retake again. Buttons lead where they lead, questions where the learner went then. */
export function reviewPage(
  call: UserCall,
  lesson: StoredLesson,
  pageid: number,
  data: Readonly<Record<string, string>>,
): LessonPageResult {
  const retake = findFinished(call, lesson);
  const page = findPage(lesson, pageid);
  if (!isQuestion(page)) {
    return { newpageid: pressButton(retake, page, data) };
  }
  const step = retake.steps.findLast((own) => own.pageid === pageid);
  // A step that stayed on its page would lead the review in a circle, so the next page in order
  // takes its place.
  const pageId = step && step.next !== pageid ? step.next : nextOf(lesson, pageid);
  return { reviewmode: true, buttons: [{ label: 'addon.mod_lesson.continue', pageId }] };
}

/**
 * `timeend` has to be set before `describeEnd`, whose best grade counts finished retakes only.
 * Time beyond the limit is cut: a retake begun at 1000 with 20 seconds and closed at 1040 ends at
 * 1020.
 */
export function finishRetake(call: UserCall, lesson: StoredLesson, outoftime: boolean, origin: Origin): LessonEnd {
  const time = Math.min(origin.timemodified ?? call.site.now(), call.site.now());
  const retake = requireOpen(call, lesson, { ...origin, timemodified: time });
  const end = endTime(lesson, retake);
  retake.timeend = end ? Math.min(time, end) : time;
  return describeEnd(call, lesson, retake, outoftime);
}

export function nextOf({ pages }: StoredLesson, pageid: number): number {
  const place = pages.findIndex(({ id }) => id === pageid);
  return pages[place + 1]?.id ?? END;
}

function tellScore(lesson: StoredLesson, retake: StoredRetake): string | undefined {
  const { customscoring, ongoing } = lesson.settings;
  const { earned, total } = scoreOf(lesson, retake);
  const answered = countAnswered(lesson, retake);
  if (!ongoing || !answered) {
    return undefined;
  }
  // Right answers are set against the questions answered, since `total` may be raised to
  // `minquestions`: after one right answer of a wanted three, this says 1 of 1, not 1 of 3.
  return customscoring
    ? `You have ${earned} of ${total} points so far.`
    : `You have answered ${earned} of ${answered} questions correctly so far.`;
}

/**
 * An empty answer and one too many return before the `push`, so they are neither stored nor
 * counted as a try. Any other answer becomes a step that also remembers where it led, which
 * `reviewPage` follows later.
 */
function answerQuestion(
  lesson: StoredLesson,
  retake: StoredRetake,
  page: StoredPage,
  data: Readonly<Record<string, string>>,
  time: number,
): LessonPageResult {
  const { maxattempts } = lesson.settings;
  const next = nextOf(lesson, page.id);
  const earlier = retake.steps.filter(({ pageid }) => pageid === page.id).length;
  if (!isAnswered(page, data)) {
    return goOn(retake, '<p>You have not answered. Please try again.</p>', page.id);
  }
  if (maxattempts && earlier >= maxattempts) {
    return goOn(retake, '<p>You have no answers left for this question.</p>', next);
  }
  const answer = findAnswer(page, data);
  // Undefined marks an essay as unread. With 0 the learner would be told that it is wrong, and
  // `describeEnd` would not count it as waiting.
  const score = page.type === 'essay' ? undefined : (answer?.score ?? 0);
  const jump = answer ? jumpOf(answer, retake) : SAME_PAGE;
  // With 3 answers allowed and 1 given before, 3 - 1 - 1 = 1 is left after this one. Infinity is
  // truthy, so without a limit one can stay as often as one likes.
  const left = maxattempts ? maxattempts - earlier - 1 : Infinity;
  const stays = jump === SAME_PAGE || jump === page.id;
  // Staying needs an answer that is left; after the last one the learner is sent on to the next
  // page in order.
  const goal = stays ? (left ? page.id : next) : jump;
  retake.steps.push({ pageid: page.id, data, answerid: answer?.id ?? 0, score, next: goal, time });
  const verdict = score === undefined ? 'Your teacher will read this.' : score > 0 ? 'That’s right.' : 'Not quite.';
  const response = answer?.response || `<p>${verdict}</p>`;
  // Worked out after the `push`, so that the score includes this answer.
  const said = { ongoingscore: tellScore(lesson, retake), reviewmode: false };
  if (goal !== page.id) {
    return { ...goOn(retake, response, goal), ...said };
  }
  const rest = Number.isFinite(left) ? `<p>Answers left: ${left}.</p>` : '';
  // Both buttons need their page here, or `isWay` could refuse the one that leads on.
  retake.ways = [page.id, next];
  return {
    ...said,
    feedback: `${response}${rest}`,
    buttons: [
      { label: 'addon.mod_lesson.reviewquestionback', pageId: page.id },
      { label: 'addon.mod_lesson.reviewquestioncontinue', pageId: next },
    ],
  };
}

/**
 * Earlier ways are replaced, not added to. Pages already visited stay open through `seen`.
 */
function goOn(retake: StoredRetake, feedback: string, pageId: number): LessonPageResult {
  retake.ways = [pageId];
  return { feedback, reviewmode: false, buttons: [{ label: 'addon.mod_lesson.continue', pageId }] };
}

function pressButton(retake: StoredRetake, page: StoredPage, data: Readonly<Record<string, string>>): number {
  const answer = findAnswer(page, data) ?? refuse('invalidvalue', 'There is no such button.');
  // A retake that was played without a network may have been drawn for an earlier one.
  retake.ways = typeof answer.jumpto === 'number' ? [answer.jumpto || page.id] : [...answer.jumpto];
  // Of a way with several pages all are opened above, but only the one drawn for this retake is
  // returned.
  return jumpOf(answer, retake) || page.id;
}

/** That of the call, which a stored answer names: it does not slip into the next one. */
function requireOpen(call: UserCall, lesson: StoredLesson, { retake, timemodified }: Origin = {}): StoredRetake {
  const open = findOpen(call, lesson);
  if (open && (retake === undefined || open.retake === retake)) {
    return open;
  }
  // With two retakes so far, a stored answer that names 3 may begin the third; a live call names
  // none, so it cannot. While another one is open this works only in a timed lesson, where a new
  // start leaves the old one behind.
  const isNext = retake === retakesOf(call.site, lesson, call.account.id).length + 1;
  if (isNext && (!open || lesson.settings.timelimit) && mayBegin(call, lesson)) {
    return beginRetake(call, lesson, timemodified!);
  }
  refuse('finished', 'This attempt was finished somewhere else.');
}

/** One that was left is over. */
function beginRetake({ site, account }: UserCall, lesson: StoredLesson, timestart: number): StoredRetake {
  const { id, pages } = lesson;
  const earlier = retakesOf(site, lesson, account.id);
  earlier.filter(({ timeend }) => !timeend).forEach((left) => (left.isLeft = true));
  // The number is the count so far plus one, left ones included, so removing a record could give a
  // number twice. The lesson needs at least one page, as the first is where the learner starts.
  const retake: StoredRetake = {
    instance: id,
    userid: account.id,
    retake: earlier.length + 1,
    timestart,
    timeend: 0,
    isLeft: false,
    lastpage: pages[0].id,
    seen: [],
    ways: [pages[0].id],
    steps: [],
  };
  site.records.lessonRetakes.push(retake);
  return retake;
}

function requireTime({ site }: UserCall, lesson: StoredLesson, retake: StoredRetake, time = site.now()): void {
  const end = endTime(lesson, retake);
  // For a retake begun at 1000 with 20 seconds the end is 1020, and answers pass up to and
  // including 1050.
  if (end && time > end + DELIVERY) {
    refuse('timeover', 'The time for this lesson is over.');
  }
}

function findPage({ pages }: StoredLesson, pageid: number): StoredPage {
  return pages.find(({ id }) => id === pageid) ?? refuse('notfound', 'This page is not there any more.');
}

/**
 * The first page and those already seen are open at any time, and a teacher may go anywhere. The
 * menu adds pages only if the lesson shows it and the page is marked for it.
 */
function isWay(call: UserCall, lesson: StoredLesson, { ways, seen }: StoredRetake, pageid: number): boolean {
  const { settings, pages } = lesson;
  const isInMenu = settings.displayMenu && pages.some(({ id, isInMenu }) => id === pageid && isInMenu);
  const isFirst = pages[0].id === pageid;
  return isFirst || isInMenu || [...ways, ...seen].includes(pageid) || isTeacher(call, lesson);
}

function visit(retake: StoredRetake, pageid: number): void {
  retake.lastpage = pageid;
  // The Set keeps a page that is visited twice from counting twice in `progressOf`.
  retake.seen = [...new Set([...retake.seen, pageid])];
}

function emptyStep({ id: pageid }: StoredPage): StoredStep {
  return { pageid, data: {}, answerid: 0, next: 0, time: 0 };
}

/**
 * Three pages seen of nine give 33.
 */
function progressOf({ pages }: StoredLesson, { seen }: StoredRetake): number {
  return Math.round((seen.length / pages.length) * 100);
}

/**
 * Counts pages, not steps: three tries at one question are one.
 */
function countAnswered({ pages }: StoredLesson, { steps }: StoredRetake): number {
  return pages.filter(({ id }) => steps.some(({ pageid }) => pageid === id)).length;
}

/**
 * Gathers the closing messages by key. The blocks do not exclude each other, so a short practice
 * run by a teacher gets three notes before the score. Points and grade come from the steps alone,
 * so an unread essay adds to `total` with `customscoring` but earns nothing yet.
 */
function describeEnd(call: UserCall, lesson: StoredLesson, retake: StoredRetake, outoftime: boolean): LessonEnd {
  const { settings, pages } = lesson;
  const { earned, total, grade } = scoreOf(lesson, retake);
  const answered = countAnswered(lesson, retake);
  // These are essays without a step as well as unread ones. `waiting` then keeps those with a
  // step, so an essay that was skipped does not wait for a teacher.
  const essays = pages.filter(
    ({ id, type }) => type === 'essay' && retake.steps.findLast(({ pageid }) => pageid === id)?.score === undefined,
  );
  const waiting = essays.filter(({ id }) => retake.steps.some(({ pageid }) => pageid === id)).length;
  const end: LessonEnd = { progresscompleted: { value: progressOf(lesson, retake) } };
  if (retake.timeend - retake.timestart < settings.mintime) {
    const message = `<p>This lesson takes at least ${settings.mintime} seconds. Read it once more, without haste.</p>`;
    end['notenoughtimespent'] = { message };
  }
  if (settings.practice) {
    end['displayofgrade'] = { message: '<p>This lesson is there to practise. Nothing is graded.</p>' };
  }
  if (isTeacher(call, lesson)) {
    end['modattemptsnoteacher'] = { message: '<p>You looked at this lesson as a teacher. Nothing was graded.</p>' };
  }
  if (!answered) {
    end[outoftime ? 'eolstudentoutoftimenoanswers' : 'welldone'] = {
      message: outoftime ? '<p>The time ran out before you answered anything.</p>' : '<p>Well done!</p>',
    };
  } else {
    // When time has run out the grade is left out here, though the messages below still tell the
    // score.
    if (!outoftime) {
      end['gradelesson'] = { value: grade };
    }
    end['numberofpagesviewed'] = { message: `<p>Questions answered: ${answered}</p>` };
    if (answered < settings.minquestions) {
      end['youshouldview'] = { message: `<p>You should answer at least ${settings.minquestions}.</p>` };
    }
    if (settings.customscoring) {
      const score = `<p>You have ${earned} of ${total} points, which is ${grade} %.</p>`;
      const missing = `<p>You have ${earned} of ${total} points so far, without what your teacher still has to read.</p>`;
      end[waiting ? 'displayscorewithessays' : 'displayscorewithoutessays'] = { message: waiting ? missing : score };
    } else {
      end['numberofcorrectanswers'] = { message: `<p>Correct answers: ${earned} of ${total}</p>` };
    }
    if (settings.retake && !settings.practice) {
      // `finishRetake` has set `timeend` by now, so this retake is among the grades and there is
      // at least one.
      const best = bestGrade(call.site, lesson, call.account.id);
      end['yourcurrentgradeisoutof'] = { message: `<p>Your grade in this lesson so far: ${best} of 100</p>` };
    }
    end['reviewlesson'] = { pageid: pages[0].id };
  }
  // No link appears if no module has this id. The name of the module is escaped because it goes
  // into HTML.
  const next = call.site.records.modules.find(({ id }) => id === settings.next);
  if (next) {
    const address = `${call.site.address}/mod/${next.modname}/view.php?id=${next.id}`;
    end['activitylink'] = { value: `<a href="${address}">Go on to ${escapeHtml(next.name)}</a>` };
  }
  return end;
}
