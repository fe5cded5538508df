import type { CoreParamsOf } from '@core/navigation/pages';
import { isRefused, isWaiting } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import type { AssignOfflineGradeRecord, AssignRecord, AssignSubmissionEntry } from '../assign.records';
import type { AddonModAssignProvider } from '../assign.service';

/** A learner in the list. Badges without a text do not show. */
export interface AssignListRow extends AssignSubmissionEntry {
  /** Of the page that shows the work. */
  readonly params: CoreParamsOf<'AddonModAssignSubmissionReviewPage'>;
  readonly statusColor: string;
  readonly gradingColor: string;
  /** Translation keys. */
  readonly statusTranslationId?: string;
  readonly gradingStatusTranslationId?: string;
}

/** Learners who hand in together. All are in one where each hands in alone. */
export interface AssignListTeam {
  /** Its name, or what stands for one. */
  readonly heading?: string;
  readonly rows: readonly AssignListRow[];
}

/**
 * One badge is enough: nobody grades what was not handed in, and what was graded was handed in. A grade that waits on the
 * device is told in any case.
 */
export function makeRow(
  { cmid: moduleId, course: courseId }: AssignRecord,
  entry: AssignSubmissionEntry,
  stored: CoreOfflineRow<AssignOfflineGradeRecord> | undefined,
  badges: AddonModAssignProvider,
): AssignListRow {
  const { status, gradingstatus, submitid: submitId, blindid: blindId } = entry;
  const statusColor = badges.getSubmissionStatusColor(status);
  const gradingColor = badges.getSubmissionGradingStatusColor(gradingstatus);
  const isNewer = stored !== undefined && isWaiting(stored) && entry.timemodified < stored.timemodified;
  const isUnsent = isNewer || (stored !== undefined && isRefused(stored));
  const isGradable = status === 'submitted' || gradingstatus === 'graded';
  const gradingText = isGradable ? badges.getSubmissionGradingStatusTranslationId(gradingstatus) : undefined;
  return {
    ...entry,
    params: { courseId, moduleId, submitId, blindId },
    statusColor,
    gradingColor: isUnsent ? '' : gradingColor,
    statusTranslationId:
      statusColor === 'success' && gradingstatus ? undefined : `addon.mod_assign.submissionstatus_${status}`,
    gradingStatusTranslationId: isUnsent ? 'addon.mod_assign.gradenotsynced' : gradingText,
  };
}

/** The first ones, for a long list that is drawn in pieces. */
export function limitRows(teams: readonly AssignListTeam[], limit: number): AssignListTeam[] {
  let left = limit;
  return teams.flatMap(({ heading, rows }) => {
    const shown = rows.slice(0, left);
    left -= shown.length;
    return shown.length ? { heading, rows: shown } : [];
  });
}

/** Members of a team stand together, so that there are as many teams in the list as were counted. */
export function groupByTeam(
  assign: AssignRecord,
  rows: readonly AssignListRow[],
  translate: (key: string) => string,
): AssignListTeam[] {
  const teams = new Map<string | undefined, AssignListRow[]>();
  for (const row of rows) {
    const heading = assign.teamsubmission ? findTeam(assign, row, translate) : undefined;
    teams.set(heading, [...(teams.get(heading) ?? []), row]);
  }
  return [...teams].map(([heading, members]) => ({ heading, rows: members }));
}

function findTeam(
  { preventsubmissionnotingroup }: AssignRecord,
  { id, blindid, groupid, groupname, manyGroups }: AssignListRow,
  translate: (key: string) => string,
): string | undefined {
  const isHidden = blindid !== undefined;
  if (groupname) {
    return groupname;
  }
  if (preventsubmissionnotingroup) {
    return isHidden ? undefined : translate(`addon.mod_assign.${manyGroups ? 'multipleteams' : 'noteam'}`);
  }
  // Of hidden learners only what they have handed in tells.
  return isHidden && (groupid || !id) ? undefined : translate('addon.mod_assign.defaultteam');
}
