import { Injectable, inject } from '@angular/core';
import type { ModuleGradeItem } from '@contract/grades';
import { CoreGradesHelperProvider } from '@core/grades/grades-helper.service';
import { writeGrade } from '@core/grades/typed-grades';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import type { AssignOfflineGradeRecord, AssignRecord, AssignSubmissionRecord } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignGradeValues, AssignGrading, AssignOutcome } from './grading.records';
import { AddonModAssignOfflineGrades } from './offline-grades.service';

/** Reads what somebody was given for a submission, for the people who give it and for the one who gets it. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignGradings {
  private readonly grades = inject(CoreGradesHelperProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly offlineGrades = inject(AddonModAssignOfflineGrades);
  private readonly sites = inject(CoreSitesProvider);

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
    userId: number,
    siteId: string,
  ): Promise<AssignGrading> {
    const stored = await this.offlineGrades.getSubmissionGrade(assign.id, userId, siteId);
    const site = await this.sites.getSite(siteId);
    return {
      values: stored
        ? this.readStored(assign, stored)
        : this.readItems(assign, await this.getItems(assign, userId, siteId)),
      canSaveGrades: assign.gradeInfo.method === 'simple',
      allowAddAttempt: mayTryAgain(assign, submission),
      gradeUrl: `${site.getURL()}/mod/assign/view.php?id=${assign.cmid}&action=grader&userid=${userId}`,
      isWaiting: stored !== undefined,
    };
  }

  private getItems({ course, cmid }: AssignRecord, userId: number, siteId: string): Promise<ModuleGradeItem[]> {
    return this.grades.getGradeModuleItems(course, cmid, userId, undefined, siteId);
  }

  private readStored(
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

  private readItems(assign: AssignRecord, items: readonly ModuleGradeItem[]): AssignGradeValues {
    const { grade } = items.find(({ itemNumber }) => itemNumber === 0) ?? {};
    return {
      grade: this.write(assign, grade),
      outcomes: makeOutcomes(assign, items),
      applyToAll: assign.teamsubmission,
      addAttempt: false,
    };
  }

  private write({ gradeInfo }: AssignRecord, grade: number | null | undefined): string {
    if (grade === undefined || grade === null) {
      return '';
    }
    return gradeInfo.scale.length ? String(grade) : writeGrade(grade, this.lang.current());
  }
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
