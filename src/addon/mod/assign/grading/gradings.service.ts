import { Injectable, inject } from '@angular/core';
import type { ModuleGradeItem } from '@contract/grades';
import { CoreGradesHelperProvider } from '@core/grades/grades-helper.service';
import { writeGrade } from '@core/grades/typed-grades';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isReplaced, isWaiting } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import type {
  AssignOfflineGradeRecord,
  AssignRecord,
  AssignSubmissionRecord,
  AssignSubmissionStatusRecord,
} from '../assign.records';
import { AddonModAssignProvider, hasOtherGrade, lastChangeOf } from '../assign.service';
import type { AssignGradeValues, AssignGrading, AssignOutcome } from './grading.records';
import { AddonModAssignOfflineGrades } from './offline-grades.service';
import { AddonModAssignSubmissionEntries } from './submission-entries.service';

/** Reads what somebody was given for a submission, for the people who give it and for the one who gets it. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignGradings {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly entries = inject(AddonModAssignSubmissionEntries);
  private readonly grades = inject(CoreGradesHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly offlineGrades = inject(AddonModAssignOfflineGrades);
  private readonly sites = inject(CoreSitesProvider);
  private readonly clock = inject(CoreSiteClock);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  async getOutcomes(assign: AssignRecord, userId: number, siteId: string): Promise<AssignOutcome[]> {
    const { outcomes } = assign.gradeInfo;
    const items = outcomes.length ? await this.getItems(assign, userId, siteId) : [];
    return outcomes.map((outcome) => {
      const given = outcome.itemNumber ? items.find(({ itemNumber }) => itemNumber === outcome.itemNumber) : undefined;
      return { ...outcome, selected: given?.gradeformatted || this.lang.instant('core.grades.nooutcome') };
    });
  }

  async getGrading(
    assign: AssignRecord,
    submission: AssignSubmissionRecord,
    status: AssignSubmissionStatusRecord,
    userId: number,
    siteId: string,
  ): Promise<AssignGrading> {
    const site = await this.sites.getSite(siteId);
    const stored = await this.offlineGrades.getSubmissionGrade(assign.id, userId, siteId);
    const isRefused = stored !== undefined && isReplaced(stored);
    const isNewer = isRefused && hasOtherGrade(status, stored);
    const waiting = isNewer ? [] : await this.findWaiting(assign, status, siteId);
    const last = waiting.findLast((row) => row.applytoall || row.userid === userId);
    const isOfTeam = last !== undefined && last.userid !== userId;
    const isSimple = assign.gradeInfo.method === 'simple';
    return {
      saved:
        stored && !isNewer && !isOfTeam
          ? seeWork(stored, status)
          : replaceGrade(await this.readSaved(assign, status, userId, siteId), waiting),
      canSaveGrades: isSimple && !isNewer,
      teamGrades: isNewer && stored.applytoall ? await this.describeTeam(assign, status, siteId) : undefined,
      allowAddAttempt: mayTryAgain(assign, submission),
      gradeUrl: isSimple ? '' : `${site.getURL()}/mod/assign/view.php?id=${assign.cmid}&action=grader&userid=${userId}`,
      isWaiting: isOfTeam || (stored !== undefined && isWaiting(stored)),
      isOutdated: isRefused && !isNewer,
    };
  }

  /** As people read and type them. */
  readValues(
    assign: AssignRecord,
    { grade, outcomes, applytoall, addattempt }: AssignOfflineGradeRecord,
  ): AssignGradeValues {
    return {
      grade: this.write(assign, grade),
      outcomes: { ...makeOutcomes(assign, []), ...outcomes },
      applyToAll: applytoall,
      addAttempt: addattempt,
    };
  }

  /** The grade of the site. */
  private async readSaved(
    assign: AssignRecord,
    status: AssignSubmissionStatusRecord,
    userid: number,
    siteId: string,
  ): Promise<AssignOfflineGradeRecord> {
    const { id: assignid, course: courseid, name, teamsubmission } = assign;
    const items = await this.getItems(assign, userid, siteId);
    const given = status.feedback?.grade;
    return {
      assignid,
      userid,
      courseid,
      name,
      page: null,
      summary: null,
      // Those of the gradebook may be older than what is known.
      grade: given?.grade ?? null,
      addattempt: false,
      // Whoever was graded alone keeps that grade, unless the teacher wishes otherwise.
      applytoall: teamsubmission && !status.feedback?.teamdiffers,
      team: findTeam(assign, status),
      outcomes: { ...makeOutcomes(assign, items), ...given?.outcomes },
      plugindata: {},
      known: lastChangeOf(status),
      timemodified: this.clock.timestamp(),
    };
  }

  private async describeTeam(
    assign: AssignRecord,
    status: AssignSubmissionStatusRecord,
    siteId: string,
  ): Promise<string> {
    const say = (key: string) => this.lang.instant(`addon.mod_assign.${key}`);
    const write = (name: string, given: string) => `${this.textUtils.escapeHTML(name)}: ${given}`;
    const { submissions } = await this.assignments.getSubmissions(assign.id, siteId);
    const ofTeam = submissions.filter(({ groupid }) => groupid === findTeam(assign, status));
    const members = await this.entries.getSubmissionsUserData(assign, ofTeam, undefined, siteId);
    const described = members.map(async ({ submitid, userfullname, blindid }) => {
      const { feedback } = await this.assignments.getSubmissionStatus(assign.id, submitid, siteId);
      if (!feedback?.gradeddate) {
        return '';
      }
      const outcomes = await this.getOutcomes(assign, submitid, siteId);
      const lines = [
        write(userfullname ?? `${say('hiddenuser')} ${blindid}`, feedback.gradefordisplay || say('nograde')),
        ...outcomes.map(({ name, selected }) => write(name, this.textUtils.escapeHTML(selected))),
      ];
      const comments = feedback.plugins.map((plugin) => this.assignments.getSubmissionPluginText(plugin));
      return `<p>${lines.join('<br>')}</p>${comments.join('')}`;
    });
    return (await Promise.all(described)).join('');
  }

  /** What waits for the team, the latest last. */
  private async findWaiting(
    assign: AssignRecord,
    status: AssignSubmissionStatusRecord,
    siteId: string,
  ): Promise<AssignOfflineGradeRecord[]> {
    const team = findTeam(assign, status);
    return team === null
      ? []
      : (await this.offlineGrades.find({ assignid: assign.id, team }, siteId)).filter(isWaiting);
  }

  private getItems({ course, cmid }: AssignRecord, userId: number, siteId: string): Promise<ModuleGradeItem[]> {
    return this.grades.getGradeModuleItems(course, cmid, userId, undefined, siteId);
  }

  private write({ gradeInfo }: AssignRecord, grade: number | string | null): string {
    const isPoints = typeof grade === 'number' && !gradeInfo.scale.length;
    return isPoints ? writeGrade(grade, this.lang.locales()) : String(grade ?? '');
  }
}

/** Whoever opens the form again sees what the learner has changed since the grade was refused. */
function seeWork(
  stored: CoreOfflineRow<AssignOfflineGradeRecord>,
  status: AssignSubmissionStatusRecord,
): AssignOfflineGradeRecord {
  return isReplaced(stored) ? { ...stored, known: lastChangeOf(status) } : stored;
}

function findTeam({ teamsubmission }: AssignRecord, { lastattempt }: AssignSubmissionStatusRecord): number | null {
  return teamsubmission ? (lastattempt?.submissiongroup ?? 0) : null;
}

/** The grade as it will be once that of the whole team has left, which was given in the form of somebody else. */
function replaceGrade(
  saved: AssignOfflineGradeRecord,
  waiting: readonly AssignOfflineGradeRecord[],
): AssignOfflineGradeRecord {
  const { grade, outcomes, plugindata } = waiting.findLast(({ applytoall }) => applytoall) ?? saved;
  return { ...saved, grade, outcomes, plugindata, applytoall: (waiting.at(-1) ?? saved).applytoall };
}

/** One for each that can be chosen. */
function makeOutcomes({ gradeInfo }: AssignRecord, items: readonly ModuleGradeItem[]): Record<number, number> {
  const numbers = gradeInfo.outcomes.flatMap(({ itemNumber }) => itemNumber || []);
  const find = (wanted: number) => items.find(({ itemNumber }) => itemNumber === wanted)?.grade ?? 0;
  return Object.fromEntries(numbers.map((itemNumber) => [itemNumber, find(itemNumber)]));
}

function mayTryAgain(
  { attemptreopenmethod, maxattempts }: AssignRecord,
  { id, status, attemptnumber }: AssignSubmissionRecord,
): boolean {
  const isLeft = maxattempts === AddonModAssignProvider.UNLIMITED_ATTEMPTS || attemptnumber < maxattempts;
  return attemptreopenmethod === 'manual' && id > 0 && status !== 'reopened' && isLeft;
}
