import type { Signal } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import type { SiteArgs } from '@contract/functions';
import type { UserCustomField, UserProfile } from '@contract/users';
import type { CoreNavController } from '@core/navigation/nav-controller';
import type { CoreDelegateHandler } from '@core/sites/delegate-base';

export type CoreUserProfile = UserProfile;

/** What stands beside the work of a user. */
export type CoreUserFace = Pick<CoreUserProfile, 'id' | 'fullname' | 'profileimageurl'>;
export type CoreUserCustomField = UserCustomField;

/** What users can change of their own profile. */
export type EditProfileData = Pick<
  Required<SiteArgs<'core_user_update_profile'>>,
  'firstname' | 'lastname' | 'email' | 'phone'
>;

/** Adds something to do to the profile of a user. */
export interface CoreUserProfileHandler extends CoreDelegateHandler {
  /** Higher ones come first. */
  readonly priority: number;
  /** Where the entry stands: beside the other ways to write to the user, as a row, or as a button. Usually a row. */
  readonly type?: 'communication' | 'newpage' | 'action';
  /** Without a course the options are those of the site home. */
  isEnabledForUser(
    user: CoreUserProfile,
    courseId?: number,
    navOptions?: CourseOptions,
    admOptions?: CourseOptions,
  ): boolean | Promise<boolean>;
  getDisplayData(user: CoreUserProfile, courseId?: number): CoreUserProfileDisplayData;
}

export interface CoreUserProfileDisplayData {
  /** Empty for none. */
  readonly icon: Signal<string>;
  /** Translation key. */
  readonly title: Signal<string>;
  readonly class: Signal<string>;
  readonly hidden?: Signal<boolean>;
  /** Whether the action runs. */
  readonly spinner?: Signal<boolean>;
  /** New pages open on the stack given, which is not always that of the profile. */
  action(event: Event, navCtrl: CoreNavController, user: CoreUserProfile, courseId?: number): void | Promise<void>;
}
