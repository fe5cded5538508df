/*
 * Answers questions about people: profiles, the participants of a course, a new picture, and
 * changes to one's own profile. Reading a profile goes through `findUser`, which decides whether
 * the caller may see that person at all, and then through `profileOf`, which decides how much.
 * Both rest on `sharedCourses`, the enrolments of the caller in courses where the other person is,
 * too. Changes apply to the caller's own account, and a refusal leaves as an exception before
 * anything is stored.
 */
import type { SiteWarning } from '@contract/common';
import type { UserProfile } from '@contract/users';
import { z } from 'zod';
import { updateProfile } from '../accounts/edit-profile';
import { type Visitor, enterCourse, isGuest } from '../course-access';
import { SiteFailure, refuse } from '../failure';
import { fileAddress, storeFile } from '../files';
import type { Account } from '../records/accounts';
import type { Enrolment } from '../records/courses';
import type { SiteState } from '../state';
import { type SiteHandlers, type UserCall, id, text, title } from './define';

/**
 * The group captures the subtype, which becomes the file extension: `image/png` gives `png` and
 * thus `picture.png`. The anchors keep out longer types such as `image/svg+xml`.
 */
const PICTURES = /^image\/(gif|jpeg|png|webp)$/;
const ROLE_NAMES = { teacher: 'Teacher', student: 'Student' };

export const userFunctions = {
  core_user_get_profile: {
    params: { userid: id.optional(), courseid: id.optional() },
    answer: ({ userid, courseid }, call) => profileOf(call, findUser(call, userid, courseid), courseid),
  },
  core_user_get_profiles: {
    params: { userids: z.array(id), courseid: id.optional() },
    answer({ userids, courseid }, call) {
      const users: UserProfile[] = [];
      const warnings: SiteWarning[] = [];
      for (const userid of userids) {
        try {
          users.push(profileOf(call, findUser(call, userid, courseid), courseid));
        } catch (error) {
          // A refusal concerns one user and becomes a warning, so the others are still answered.
          // Any other error is passed on, or a defect would look like a missing user.
          if (!(error instanceof SiteFailure)) {
            throw error;
          }
          warnings.push({ item: String(userid), message: error.message });
        }
      }
      return { users, warnings };
    },
  },
  core_user_get_participants: {
    params: { courseid: id, from: id, limit: z.int().positive() },
    answer({ courseid, from, limit }, call) {
      enterCourse(call, courseid);
      if (isGuest(call, courseid)) {
        refuse('nopermission', 'Guests do not see who is in this course.');
      }
      const { site } = call;
      // Sorting comes before slicing, so that successive pages follow one order. With `from` 20
      // and `limit` 10 the answer holds the entries at index 20 to 29, while `total` counts all of
      // them.
      const participants = participantsOf(site, courseid)
        .map((user) => ({ ...site.personOf(user), lastaccess: user.lastaccess ?? 0 }))
        .sort((one, other) => one.fullname.localeCompare(other.fullname));
      return { participants: participants.slice(from, from + limit), total: participants.length };
    },
  },
  core_user_update_picture: {
    params: { itemid: id, known: text.optional() },
    answer({ itemid, known }, { site, account, earlier }) {
      // A draft of somebody else leaves `draft` undefined below and so ends in the same refusal as
      // a file that is no picture.
      const isOwn = site.records.drafts.some((draft) => draft.id === itemid && draft.userid === account.id);
      const draft = site.records.files.find((file) => isOwn && file.area === 'draft' && file.itemid === itemid);
      const [, type] = PICTURES.exec(draft?.mimetype ?? '') ?? [];
      if (!draft || !type) {
        refuse('filerefused', 'Please choose a photo, or another picture that is a JPEG, PNG, GIF or WebP file.');
      }
      const present = site.pictureOf(account);
      // Spreading an undefined `earlier` gives an empty object. A caller whose `known` address is
      // out of date is refused, unless the present picture is the very one that `earlier` names.
      const { profileimageurl: own } = { ...earlier } as { readonly profileimageurl?: string };
      if (known !== undefined && known !== present && own !== present) {
        refuse('changed', 'You have chosen another picture meanwhile.');
      }
      // Two pictures in one second have addresses of their own, too.
      const latest = Math.max(...site.records.files.map(({ timemodified }) => timemodified));
      const place = { area: 'icon', itemid: undefined, filename: `picture.${type}` };
      // The later spread wins: the picture keeps what the draft has, but loses its draft area and
      // item id.
      const picture = { ...draft, ...place, timemodified: Math.max(site.now(), latest + 1) };
      storeFile(site, picture);
      account.pictureurl = fileAddress(site.address, picture);
      return { profileimageurl: account.pictureurl };
    },
  },
  core_user_log_view: {
    params: { userid: id.optional(), courseid: id.optional() },
    answer(args, call) {
      // Called for its refusals alone; it has to come first, or a view that is not allowed would
      // be recorded.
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
      firstname: title.optional(),
      lastname: title.optional(),
      email: text.optional(),
      phone: text.optional(),
      city: text.optional(),
      address: text.optional(),
    },
    // `userid` is taken out here, so `args` holds just the fields to change.
    answer({ userid, ...args }, { site, account }) {
      if (userid !== undefined && userid !== account.id) {
        refuse('nopermission', 'You may change your own profile only.');
      }
      return updateProfile(site, account, args);
    },
  },
} satisfies SiteHandlers;

/** Users see those with whom they share a course; with `courseid` that one. */
export function findUser(visitor: Visitor, userid = visitor.account.id, courseid?: number): Account {
  const { site, account } = visitor;
  // An account that is not confirmed is treated as if it did not exist.
  const user = site.records.accounts.find(({ id, confirmed }) => id === userid && confirmed);
  if (!user) {
    refuse('notfound', 'There is no such user.');
  }
  if (user.deleted) {
    refuse('userdeleted', 'This account no longer exists.');
  }
  const shared = sharedCourses(visitor, user);
  // The site home does not count as a course: with its id, or without any, one shared course of
  // whatever kind is enough.
  const inCourse = courseid && courseid !== site.settings.sitehomeid;
  // Inside a course the caller needs an enrolment there even to see their own profile; outside,
  // one's own is open without any.
  if (inCourse ? !shared.some((own) => own.courseid === courseid) : user !== account && !shared.length) {
    refuse('nopermission', 'You may not see this profile.');
  }
  return user;
}

export function participantsOf(site: SiteState, courseid?: number): Account[] {
  const enrolments = site.records.enrolments.filter((enrolment) => enrolment.courseid === courseid);
  // An enrolment whose account is not found is dropped.
  return enrolments.flatMap(({ userid }) => site.account(userid) ?? []);
}

function profileOf(call: UserCall, user: Account, courseid?: number): UserProfile {
  const { site, account } = call;
  const roles = site.records.enrolments.filter((other) => other.userid === user.id && other.courseid === courseid);
  // The roles in `sharedCourses` are the caller's, so this asks whether the caller teaches the
  // other user in some course, not necessarily in `courseid`. Without that, contact details are
  // sent as empty values instead of being left out.
  const teaches = sharedCourses(call, user).some(({ role }) => role === 'teacher');
  const { city, country, url, interests, description } = user;
  const { email, phone1, phone2, address, customfields } = user;
  return {
    ...site.personOf(user),
    city,
    country,
    url,
    interests,
    description,
    ...(user === account || teaches
      ? { email, phone1, phone2, address, customfields }
      : { email: '', phone1: '', phone2: '', address: '', customfields: [] }),
    roles: roles.map(({ role }) => ({ shortname: role, name: ROLE_NAMES[role] })),
  };
}

/** The caller's own enrolments in the courses where the other user is, too. */
export function sharedCourses({ site, account }: Visitor, user: Account): Enrolment[] {
  const { enrolments } = site.records;
  // If the caller is in courses 1 and 2 and the other user in 2 and 3, the result is the caller's
  // enrolment in 2.
  const courses = new Set(enrolments.filter(({ userid }) => userid === user.id).map(({ courseid }) => courseid));
  return enrolments.filter(({ userid, courseid }) => userid === account.id && courses.has(courseid));
}
