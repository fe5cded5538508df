import { Injectable, inject } from '@angular/core';
import { CoreUserProvider } from '@core/user/user.service';
import type { AssignParticipant, AssignRecord, AssignSubmissionEntry, AssignSubmissionRecord } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { isBlind } from '../is-blind';

/** Who takes part in an assignment, with what each of them has handed in. */
@Injectable({ providedIn: 'root' })
export class AddonModAssignSubmissionEntries {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly users = inject(CoreUserProvider);

  /** One for each participant or, when these are not known, for each submission. */
  async getSubmissionsUserData(
    assign: AssignRecord,
    submissions: readonly AssignSubmissionRecord[],
    participants: readonly AssignParticipant[] | undefined,
    siteId: string,
  ): Promise<AssignSubmissionEntry[]> {
    const people = participants ?? (await this.findPeople(assign, submissions, siteId));
    const last = new Map(submissions.map((submission) => [submission.userid, submission]));
    return people.map((person) => makeEntry(assign, person, last.get(person.id)));
  }

  private async findPeople(
    assign: AssignRecord,
    submissions: readonly AssignSubmissionRecord[],
    siteId: string,
  ): Promise<AssignParticipant[]> {
    const ids = submissions.map(({ userid }) => userid);
    if (isBlind(assign)) {
      const numbers = await this.assignments.getAssignmentUserMappings(assign.id, siteId);
      return ids.map((id) => ({ id, blindid: numbers.get(id) }));
    }
    await this.users.prefetchProfiles(ids, assign.course, siteId);
    // A name is no reason to show nothing.
    const find = (id: number) => this.users.getProfile(id, assign.course, true, siteId).catch(() => ({ id }));
    return Promise.all(ids.map(find));
  }
}

/**
 * Nothing that names a hidden learner gets into it, whatever the site has answered. Of a deleted one it tells no name: only
 * the number tells such learners apart.
 */
function makeEntry(
  assign: AssignRecord,
  { id, blindid, fullname, profileimageurl, groups = [] }: AssignParticipant,
  submission?: AssignSubmissionRecord,
): AssignSubmissionEntry {
  const name = fullname ? { userfullname: fullname, userprofileimageurl: profileimageurl } : { blindid: id };
  return {
    ...(submission ?? makeSubmission(id)),
    submitid: id,
    ...(isBlind(assign) ? { blindid } : name),
    groupname: groups.length === 1 ? groups[0].name : undefined,
    manyGroups: groups.length > 1,
  };
}

function makeSubmission(userid: number): AssignSubmissionRecord {
  return {
    id: 0,
    userid,
    groupid: 0,
    status: 'new',
    gradingstatus: 'notgraded',
    timemodified: 0,
    attemptnumber: 1,
    plugins: [],
  };
}
