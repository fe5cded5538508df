import type { Done, Person, PlainText, SiteWarning, UnixSeconds } from './common';

/** A field that the site has added to its user profiles. */
export interface UserCustomField {
  type: string;
  shortname: string;
  name: string;
  value: string;
  description: string;
}

export interface UserRole {
  shortname: string;
  name: PlainText;
}

export interface UserProfile {
  id: number;
  fullname: PlainText;
  profileimageurl: string;
  email: string;
  phone1: string;
  phone2: string;
  address: string;
  city: string;
  country: string;
  url: string;
  interests: string;
  description: string;
  /** In the course that was asked for. */
  roles: UserRole[];
  customfields: UserCustomField[];
}

export interface CourseParticipant extends Person {
  lastaccess: UnixSeconds;
}

export interface UserFunctions {
  core_user_get_profile: { args: { userid?: number; courseid?: number }; answer: UserProfile };
  core_user_get_profiles: {
    args: { userids: number[]; courseid?: number };
    answer: { users: UserProfile[]; warnings: SiteWarning[] };
  };
  core_user_log_view: { args: { userid?: number; courseid?: number }; answer: Done };
  core_user_get_participants: {
    args: { courseid: number; from: number; limit: number };
    answer: { participants: CourseParticipant[]; total: number };
  };
  /** What is missing stays. */
  core_user_update_profile: {
    args: {
      userid?: number;
      firstname?: string;
      lastname?: string;
      email?: string;
      phone?: string;
      city?: string;
      address?: string;
    };
    answer: { success: boolean; message: string };
  };
  /** `known` is the address of the picture that the user saw. */
  core_user_update_picture: { args: { itemid: number; known?: string }; answer: { profileimageurl: string } };
}
