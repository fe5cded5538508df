import type { UserProfile } from '@contract/users';
import { updateProfile } from '../accounts/edit-profile';
import { refuse } from '../failure';
import type { Account } from '../records/accounts';
import type { Enrolment } from '../records/courses';
import { type SiteHandlers, type UserCall, id, text } from './define';

const ROLE_NAMES = { teacher: 'Teacher', student: 'Student' };

export const userFunctions = {
  core_user_get_profile: {
    params: { userid: id.optional(), courseid: id.optional() },
    answer: ({ userid, courseid }, call) => profileOf(call, findUser(call, userid, courseid), courseid),
  },
  core_user_log_view: {
    params: { userid: id.optional(), courseid: id.optional() },
    answer(args, call) {
      findUser(call, args.userid, args.courseid);
      call.site.records.views.push({
        function: 'core_user_log_view',
        userid: call.account.id,
        args,
        time: call.site.now(),
      });
      return { status: true };
    },
  },
  core_user_update_profile: {
    params: {
      userid: id.optional(),
      ...{ firstname: text, lastname: text, email: text, phone: text, city: text, address: text },
    },
    answer({ userid, ...args }, { site, account }) {
      if (userid !== undefined && userid !== account.id) {
        refuse('nopermission', 'You may change your own profile only.');
      }
      return updateProfile(site, account, args);
    },
  },
} satisfies SiteHandlers;

/** Users see those with whom they share a course; with `courseid` that one. */
function findUser(call: UserCall, userid = call.account.id, courseid?: number): Account {
  const { site, account } = call;
  const user = site.records.accounts.find(({ id, confirmed }) => id === userid && confirmed);
  if (!user) {
    refuse('notfound', 'There is no such user.');
  }
  if (user.deleted) {
    refuse('userdeleted', 'This account no longer exists.');
  }
  const shared = sharedCourses(call, user);
  const inCourse = courseid && courseid !== site.settings.sitehomeid;
  if (inCourse ? !shared.some((own) => own.courseid === courseid) : user !== account && !shared.length) {
    refuse('nopermission', 'You may not see this profile.');
  }
  return user;
}

function profileOf(call: UserCall, user: Account, courseid?: number): UserProfile {
  const { site, account } = call;
  const roles = site.records.enrolments.filter((other) => other.userid === user.id && other.courseid === courseid);
  const teaches = sharedCourses(call, user).some(({ role }) => role === 'teacher');
  const { id, city, country, url, interests, description } = user;
  const { email, phone1, phone2, address, customfields } = user;
  return {
    id,
    fullname: `${user.firstname} ${user.lastname}`,
    profileimageurl: site.pictureOf(user),
    ...{ city, country, url, interests, description },
    ...(user === account || teaches
      ? { email, phone1, phone2, address, customfields }
      : { email: '', phone1: '', phone2: '', address: '', customfields: [] }),
    roles: roles.map(({ role }) => ({ shortname: role, name: ROLE_NAMES[role] })),
  };
}

/** The caller's own enrolments in the courses where the other user is, too. */
function sharedCourses({ site, account }: UserCall, user: Account): Enrolment[] {
  const { enrolments } = site.records;
  const courses = new Set(enrolments.filter(({ userid }) => userid === user.id).map(({ courseid }) => courseid));
  return enrolments.filter(({ userid, courseid }) => userid === account.id && courses.has(courseid));
}
