/*
 * Finds the files stored with a submission or grade, and decides who may read them. Context, item,
 * component and area together name one place, as the same item number can occur in several. The
 * two exported checks share readersOf, which lets teachers in by their role and others only as
 * owners.
 */
import type { SiteFile } from '@contract/common';
import { roleIn } from '../../course-access';
import { type MayRead, learners } from '../../file-access';
import { fileRecord, moduleContext } from '../../files';
import type { StoredFile } from '../../records/files';
import type { SiteState } from '../../state';
import type { OpenAssignment } from './records';
import { isReleased } from './rights';

/** The files of one submission, or of one grade. */
export function filesOf(
  { module, visitor }: Pick<OpenAssignment, 'module' | 'visitor'>,
  place: Pick<StoredFile, 'component' | 'area'>,
  itemid?: number,
): SiteFile[] {
  return visitor.site.records.files
    .filter((file) => file.contextid === moduleContext(module.id) && file.itemid === itemid)
    .filter((file) => file.component === place.component && file.area === place.area)
    .map((file) => fileRecord(visitor.site, file));
}

/** Whoever has handed the files in, alone or with others, and the teachers. */
export const readersOfSubmissions = readersOf(({ records }, itemid) => {
  // With userid 0 and a group of users 3 and 4, the owners are [0, 3, 4]. Submitters are used only
  // if the group cannot be found.
  const submission = records.assignmentSubmissions.find(({ id }) => id === itemid);
  const team = records.groups.find(({ id }) => id === submission?.groupid);
  return [submission?.userid ?? 0, ...(submission?.userid ? [] : (team?.userids ?? submission?.submitters ?? []))];
});

/** Whoever was graded, and the teachers. */
export const readersOfGrades = readersOf(({ records }, itemid) =>
  records.assignmentGrades.filter((given) => given.id === itemid && isReleased(given)).map(({ userid }) => userid),
);

/**
 * A function declaration is hoisted, which is why the constants above can already call it while
 * the module loads.
 */
function readersOf(findOwners: (site: SiteState, itemid?: number) => readonly number[]): MayRead {
  return (account, file, site) => {
    // Comes before the role, so that even a teacher has to pass the general check.
    if (!account || !learners(account, file, site)) {
      return false;
    }
    // The role depends on the course, which is reached through the module whose context the file
    // has.
    const { courseid } = site.records.modules.find(({ id }) => moduleContext(id) === file.contextid)!;
    return roleIn({ site, account }, courseid) === 'teacher' || findOwners(site, file.itemid).includes(account.id);
  };
}
