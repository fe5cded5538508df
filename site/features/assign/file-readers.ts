/*
 * Decides who may read a file that belongs to a submission or a grade. Both exported checks come
 * from readersOf, which handles what they share and asks a small function for the owners.
 */
import { roleIn } from '../../course-access';
import { type MayRead, learners } from '../../file-access';
import { moduleContext } from '../../files';
import type { SiteState } from '../../state';

/** Whoever has handed the files in, alone or with others, and the teachers. */
export const readersOfSubmissions = readersOf(({ records }, itemid) => {
  // The file's itemid is the submission's id. Work without a userid belongs to a team: its group's
  // users may read it, or the submitters if no group is found.
  const submission = records.assignmentSubmissions.find(({ id }) => id === itemid);
  const team = records.groups.find(({ id }) => id === submission?.groupid);
  return [submission?.userid ?? 0, ...(submission?.userid ? [] : (team?.userids ?? submission?.submitters ?? []))];
});

/** Whoever was graded, and the teachers. */
export const readersOfGrades = readersOf(({ records }, itemid) =>
  records.assignmentGrades.filter(({ id }) => id === itemid).map(({ userid }) => userid),
);

function readersOf(findOwners: (site: SiteState, itemid?: number) => readonly number[]): MayRead {
  return (account, file, site) => {
    if (!account || !learners(account, file, site)) {
      return false;
    }
    // A file knows its context but not its course, so the module has to be found first.
    const { courseid } = site.records.modules.find(({ id }) => moduleContext(id) === file.contextid)!;
    return roleIn({ site, account }, courseid) === 'teacher' || findOwners(site, file.itemid).includes(account.id);
  };
}
