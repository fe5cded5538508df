/*
 * Serves learning plans, the competencies in them and those taught in a course, together with each
 * learner's rating. Requests first establish whose data is asked for and whether the caller may
 * see it, then derive the rating from the stored evidence. No rating is stored by itself: it is
 * worked out anew from the history for each answer, either for one course or for the learner's
 * plans. The functions that log a view run their checks first and then add a record to the site's
 * views.
 */
import type { PlainText } from '@contract/common';
import type {
  Competency,
  CompetencyEvidence,
  CompetencyModule,
  CompetencyStatistics,
  CompetencySummary,
  LearningPlan,
  UserCompetency,
  UserCompetencySummary,
} from '@contract/competencies';
import { enterCourse, maySee, roleIn } from '../../course-access';
import { escapeHtml } from '../../escape-html';
import { refuse } from '../../failure';
import { users } from '../../file-access';
import { fileAddress } from '../../files';
import { type UserCall, id } from '../../functions/define';
import type { Account } from '../../records/accounts';
import type { KeepingFeature } from '../feature';
import {
  type CompetencyLists,
  type CourseFramework,
  type FrameworkEntry,
  type LearnerPlan,
  type StoredEvidence,
  seedCompetencies,
} from './seed';

const RATINGS: readonly PlainText[] = ['Not yet', 'Getting there', 'Can do it', 'Can teach it'];
/**
 * Compared with grades that count from 1, so 'Can do it' is the lowest rating that passes.
 */
const PROFICIENT = 3;
/** How many competencies a course names as those that its learners find hardest. */
const HARDEST = 3;

export const competenciesFeature: KeepingFeature<CompetencyLists> = {
  functions: {
    core_competency_get_plans: {
      params: { userid: id.optional() },
      answer({ userid }, call) {
        const learner = findLearner(call, userid);
        // Plans are picked by the learner that findLearner let through, not by the raw parameter,
        // which may be missing.
        const plans = call.site.records.learningPlans.filter((plan) => plan.userid === learner.id);
        return { plans: plans.map(describePlan) };
      },
    },

    core_competency_get_plan: {
      params: { planid: id },
      answer({ planid }, call) {
        const plan = findPlan(call, planid);
        // No course is passed to rate, so the ratings include evidence from outside courses and
        // from courses that push theirs to plans.
        const competencies = plan.competencyids.map((competencyid) => ({
          competency: describeCompetency(findEntry(call, competencyid)),
          usercompetency: rate(call, competencyid, plan.userid),
        }));
        const statistics = count(competencies.map(({ usercompetency }) => usercompetency));
        return { plan: describePlan(plan), competencies, ...statistics };
      },
    },

    core_competency_get_plan_competency: {
      params: { planid: id, competencyid: id },
      answer({ planid, competencyid }, call) {
        const plan = findPlan(call, planid);
        // Without this check a plan would give access to a rating for any competency, even one
        // that it does not list.
        if (!plan.competencyids.includes(competencyid)) {
          refuse('notfound', 'This competency is not in the plan.');
        }
        const usercompetency = rate(call, competencyid, plan.userid);
        // findPlan has already checked access to this learner; the second call is there to get the
        // account that summarise needs.
        const summary = summarise(call, competencyid, findLearner(call, plan.userid));
        return { plan: describePlan(plan), usercompetencysummary: { ...summary, usercompetency } };
      },
    },

    core_competency_get_competency: {
      params: { competencyid: id },
      answer: ({ competencyid }, call) => describeEntry(call, competencyid),
    },

    core_competency_get_course_competencies: {
      params: { courseid: id, userid: id.optional() },
      answer({ courseid, userid }, call) {
        enterCourse(call, courseid);
        // Passing the course narrows the check: teaching the learner in some other course is not
        // enough here.
        const learner = findLearner(call, userid, courseid);
        const framework = frameworkOf(call, courseid);
        // False for a teacher who looks at the course without naming a learner, since findLearner
        // then falls back to the caller.
        const isRated = learns(call, learner.id, courseid);
        const competencies = framework.competencies.map(({ competencyid, moduleids }) => {
          const { competency, comppath } = describeEntry(call, competencyid);
          // Left undefined for somebody who is no learner of the course, which differs from a
          // learner who has no rating yet and gets an empty gradename.
          const usercompetencycourse = isRated ? rate(call, competencyid, learner.id, courseid) : undefined;
          return { competency, comppath, usercompetencycourse, coursemodules: describeModules(call, moduleids) };
        });
        // Worked out over all learners of the course, whoever is being looked at.
        const hardest = findHardest(call, framework);
        // Undefined ratings still add to the number of competencies, but never to the proficient
        // ones.
        const statistics = count(competencies.map(({ usercompetencycourse }) => usercompetencycourse));
        return {
          statistics: { ...statistics, leastproficientcount: hardest.length, leastproficient: hardest },
          settings: { pushratingstouserplans: framework.pushes },
          competencies,
        };
      },
    },

    core_competency_get_course_competency: {
      params: { courseid: id, competencyid: id, userid: id.optional() },
      answer({ courseid, competencyid, userid }, call) {
        enterCourse(call, courseid);
        const learner = findLearner(call, userid, courseid);
        // Only competencies that the course lists are answered, even if others exist in the
        // framework.
        const taught = frameworkOf(call, courseid).competencies.find((other) => other.competencyid === competencyid);
        if (!taught) {
          refuse('notfound', 'This competency is not in the course.');
        }
        const usercompetencycourse = rate(call, competencyid, learner.id, courseid);
        const summary = summarise(call, competencyid, learner, courseid);
        return {
          usercompetencysummary: { ...summary, usercompetencycourse },
          coursemodules: describeModules(call, taught.moduleids),
        };
      },
    },

    core_competency_log_competency_view: {
      params: { competencyid: id },
      answer(args, call) {
        // Called for its refusal alone, so that no view is recorded for an unknown competency.
        findEntry(call, args.competencyid);
        return recordView(call, 'core_competency_log_competency_view', args);
      },
    },

    core_competency_log_plan_competency_view: {
      params: { planid: id, competencyid: id, planstatus: id.optional(), userid: id.optional() },
      answer(args, call) {
        // Refuses an unknown plan and one whose learner the caller may not see; the result is not
        // needed.
        findPlan(call, args.planid);
        return recordView(call, 'core_competency_log_plan_competency_view', args);
      },
    },

    core_competency_log_course_competency_view: {
      params: { courseid: id, competencyid: id, userid: id.optional() },
      answer(args, call) {
        enterCourse(call, args.courseid);
        // Without a userid this checks the caller, who always passes.
        findLearner(call, args.userid, args.courseid);
        return recordView(call, 'core_competency_log_course_competency_view', args);
      },
    },
  },

  files: { 'competency/icons': users },

  seed: seedCompetencies,
};

/** The user whose competencies are asked for. Those of others are for their teachers: of that course, or of any. */
function findLearner(call: UserCall, userid = call.account.id, courseid?: number): Account {
  // An unknown user is refused before any question of rights, even if the caller teaches nobody.
  const learner = call.site.account(userid) ?? refuse('userdeleted', 'This user is gone.');
  // Both halves must hold in the same course: the caller is its teacher and the user is its
  // student. A fellow teacher's competencies therefore stay closed.
  const teaches = (other: number) => roleIn(call, other) === 'teacher' && learns(call, userid, other);
  const { courses } = call.site.records;
  // Without a course, one shared course is enough, whichever it is.
  const isOpen = courseid === undefined ? courses.some((course) => teaches(course.id)) : teaches(courseid);
  return userid === call.account.id || isOpen ? learner : refuse('nopermission', 'Only their teachers may see that.');
}

function learns({ site }: UserCall, userid: number, courseid: number): boolean {
  return site.records.enrolments.some(
    (own) => own.userid === userid && own.courseid === courseid && own.role === 'student',
  );
}

function findPlan(call: UserCall, planid: number): LearnerPlan {
  const plan = call.site.records.learningPlans.find((other) => other.id === planid);
  if (!plan) {
    refuse('notfound', 'There is no such learning plan.');
  }
  // The owner of the plan is known only after the lookup, so a missing plan says notfound and one
  // that belongs to somebody else says nopermission.
  findLearner(call, plan.userid);
  return plan;
}

function describePlan({ id, name, userid, duedate, template, status }: LearnerPlan): LearningPlan {
  // The fields are picked one by one to keep competencyids, which only the stored plan has, out of
  // the answer.
  return { id, name, userid, duedate, template, status };
}

function findEntry({ site }: UserCall, competencyid: number): FrameworkEntry {
  const entry = site.records.frameworkEntries.find((other) => other.id === competencyid);
  return entry ?? refuse('notfound', 'There is no such competency.');
}

function describeCompetency({ id, shortname, idnumber, description }: FrameworkEntry): Competency {
  return { id, shortname, idnumber, description };
}

function describeEntry(call: UserCall, competencyid: number): CompetencySummary {
  const entry = findEntry(call, competencyid);
  // Climbs from parent to parent and lists the topmost first. For competency 4, whose parent is 2,
  // whose parent is 1, the result is 1, 2. Parent 0 ends the climb, so parents must never form a
  // loop.
  const ancestorsOf = ({ parent }: FrameworkEntry): FrameworkEntry[] => {
    const above = parent ? findEntry(call, parent) : undefined;
    return above ? [...ancestorsOf(above), above] : [];
  };
  return {
    competency: describeCompetency(entry),
    comppath: {
      framework: { name: entry.framework },
      ancestors: ancestorsOf(entry).map(({ id, shortname }) => ({ id, name: shortname })),
    },
    hasrelatedcompetencies: entry.related.length > 0,
    relatedcompetencies: entry.related.map((other) => describeCompetency(findEntry(call, other))),
  };
}

/** The newest first: those of the course, or all that count for the learner's plans. */
function historyOf({ site }: UserCall, competencyid: number, userid: number, courseid?: number): StoredEvidence[] {
  const { competencyEvidence, courseFrameworks } = site.records;
  // With a course, only its own evidence counts. Without one, evidence from outside of courses (0)
  // counts, and so does that of a course whose framework pushes its ratings; a course with no
  // framework adds nothing.
  const counts = (from: number) =>
    courseid === undefined
      ? !from || courseFrameworks.some((framework) => framework.courseid === from && framework.pushes)
      : from === courseid;
  // The filter makes a new array, so sorting it leaves the stored order alone.
  return competencyEvidence
    .filter((own) => own.competencyid === competencyid && own.userid === userid && counts(own.courseid))
    .sort((one, other) => other.time - one.time);
}

function rate(call: UserCall, competencyid: number, userid: number, courseid?: number): UserCompetency {
  const { competencyReviews } = call.site.records;
  // The newest entry with a grade decides, even if an older one was higher; entries with grade 0
  // are passed over. For Lena's water sample, the biology course finds grade 2 from 20 days ago,
  // 'Getting there', while her plans find grade 4 from 3 days ago, 'Can teach it'.
  const grade = historyOf(call, competencyid, userid, courseid).find((entry) => entry.grade)?.grade ?? 0;
  // Reviews carry no course, so the same status shows up in a course and in a plan.
  const review = competencyReviews.find((own) => own.competencyid === competencyid && own.userid === userid);
  return { proficiency: grade >= PROFICIENT, gradename: nameOf(grade), status: review?.status ?? 0 };
}

function nameOf(grade: number): PlainText {
  // Grades start at 1 and the array at 0: grade 3 reads index 2, 'Can do it'. Grade 0 means no
  // rating and gives an empty name.
  return grade ? RATINGS[grade - 1] : '';
}

function summarise(
  call: UserCall,
  competencyid: number,
  learner: Account,
  courseid?: number,
): Omit<UserCompetencySummary, 'usercompetency' | 'usercompetencycourse'> {
  // The rating is left to the caller, who adds it as usercompetency or usercompetencycourse; the
  // evidence must be asked for with the same courseid, or it would not match that rating.
  return {
    competency: describeEntry(call, competencyid),
    user: call.site.personOf(learner),
    evidence: historyOf(call, competencyid, learner.id, courseid).map((entry) => describeEvidence(call, entry)),
  };
}

function describeEvidence({ site }: UserCall, entry: StoredEvidence): CompetencyEvidence {
  const { descidentifier, desca, description, time, grade, note, actionuserid } = entry;
  // If no account has this id, actionuser is left undefined.
  const person = site.records.accounts.find((account) => account.id === actionuserid);
  return {
    ...{ descidentifier, desca, description, note },
    actionuser: person && {
      id: person.id,
      fullname: site.personOf(person).fullname,
      profileimageurlsmall: site.pictureOf(person),
    },
    timemodified: time,
    gradename: nameOf(grade),
  };
}

function count(ratings: readonly (UserCompetency | undefined)[]): CompetencyStatistics {
  const proficient = ratings.filter((rating) => rating?.proficiency).length;
  // An empty list gives 0 and not a division by zero.
  const percentage = ratings.length ? (100 * proficient) / ratings.length : 0;
  // The plain percentage keeps its fraction, the formatted one is rounded to one decimal: 1 of 3
  // gives 33.33…, times 10 rounds to 333, so the text is '33.3'.
  return {
    competencycount: ratings.length,
    proficientcompetencycount: proficient,
    proficientcompetencypercentage: percentage,
    proficientcompetencypercentageformatted: String(Math.round(10 * percentage) / 10),
  };
}

function frameworkOf({ site }: UserCall, courseid: number): CourseFramework {
  const framework = site.records.courseFrameworks.find((other) => other.courseid === courseid);
  // A course without a framework is answered as one that teaches no competencies, not refused.
  return framework ?? { courseid, pushes: false, competencies: [] };
}

/** What most learners of the course cannot do yet. */
function findHardest(call: UserCall, { courseid, competencies }: CourseFramework): Competency[] {
  // Teachers are left out, as they would count as lacking every competency.
  const learners = call.site.records.enrolments.filter((own) => own.courseid === courseid && own.role === 'student');
  // Counts the learners who are not proficient by the evidence of this course alone. Competencies
  // that nobody lacks drop out, the rest are sorted by that count, and equal counts keep the order
  // of the framework. One missing learner is enough to be listed.
  return competencies
    .map(({ competencyid }) => ({
      competency: describeCompetency(findEntry(call, competencyid)),
      missing: learners.filter(({ userid }) => !rate(call, competencyid, userid, courseid).proficiency).length,
    }))
    .filter(({ missing }) => missing)
    .sort((one, other) => other.missing - one.missing)
    .slice(0, HARDEST)
    .map(({ competency }) => competency);
}

function describeModules(call: UserCall, moduleids: readonly number[]): CompetencyModule[] {
  const { address, records } = call.site;
  // The order is that of the site's modules, not of moduleids, and activities that the caller may
  // not see are left out without notice.
  return records.modules
    .filter((module) => moduleids.includes(module.id) && maySee(call, module))
    .map(({ id: moduleid, modname, name }) => {
      // Matched by file name, so a type of activity with no picture of its own gets no iconurl.
      const icon = records.files.find(({ area, filename }) => area === 'icons' && filename === `${modname}.svg`);
      return {
        name: escapeHtml(name),
        url: `${address}/mod/${modname}/view.php?id=${moduleid}`,
        iconurl: icon && fileAddress(address, icon),
      };
    });
}

function recordView({ site, account }: UserCall, name: string, args: object): { status: true } {
  // Records the caller, not the learner whose page was opened; that id, if given, stays in args.
  site.records.views.push({ function: name, userid: account.id, args, time: site.now() });
  return { status: true };
}
