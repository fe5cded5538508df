import { Injectable, inject } from '@angular/core';
import type { EnrolmentMethod } from '@contract/courses';
import { CoreCoursesProvider } from './courses.service';

export interface CoreCourseAccess {
  readonly isEnrolled: boolean;
  /** Whether others may come in and look around. */
  readonly isGuestEnabled: boolean;
  /** The ways into the course for those who are not in it. */
  readonly selfEnrolInstances: readonly EnrolmentMethod[];
}

const NO_ACCESS: CoreCourseAccess = { isEnrolled: false, isGuestEnabled: false, selfEnrolInstances: [] };
/** In milliseconds. */
const LONGEST_WAIT = 60_000;
const PAUSE = 1500;

/** How the user gets into a course. */
@Injectable({ providedIn: 'root' })
export class CoreCourseAccessProvider {
  private readonly courses = inject(CoreCoursesProvider);

  async read(courseId: number, siteId?: string): Promise<CoreCourseAccess> {
    if (await this.isEnrolled(courseId, siteId)) {
      return { ...NO_ACCESS, isEnrolled: true };
    }
    const methods = await this.courses.getCourseEnrolmentMethods(courseId, siteId);
    const guests = methods.find(({ type }) => type === 'guest');
    return {
      isEnrolled: false,
      isGuestEnabled: guests !== undefined && (await this.letsGuestsIn(guests.id, siteId)),
      selfEnrolInstances: methods.filter(({ type }) => type === 'self'),
    };
  }

  /** Has the next `read` ask the site. */
  async invalidate(courseId: number, siteId?: string): Promise<void> {
    // Those that were never read have nothing to invalidate.
    const methods = await this.courses.getCourseEnrolmentMethods(courseId, siteId).catch(() => []);
    await Promise.allSettled([
      this.courses.invalidateUserCourses(siteId),
      this.courses.invalidateCourseEnrolmentMethods(courseId, siteId),
      ...methods
        .filter(({ type }) => type === 'guest')
        .map(({ id }) => this.courses.invalidateCourseGuestEnrolmentInfo(id, siteId)),
    ]);
  }

  /** The site may list a course some time after the user has joined it. Waits a minute at most. */
  async waitForEnrolled(courseId: number, siteId?: string): Promise<void> {
    const end = Date.now() + LONGEST_WAIT;
    for (;;) {
      await this.courses.invalidateUserCourses(siteId).catch(() => undefined);
      const isListed = await this.isEnrolled(courseId, siteId).catch(() => false);
      if (isListed || Date.now() > end) {
        return;
      }
      await new Promise((resolve) => setTimeout(resolve, PAUSE));
    }
  }

  private async isEnrolled(courseId: number, siteId?: string): Promise<boolean> {
    const courses = await this.courses.getUserCourses(false, siteId);
    return courses.some(({ id }) => id === courseId);
  }

  /** Guests who need a password can use it on the site only. */
  private async letsGuestsIn(instanceId: number, siteId?: string): Promise<boolean> {
    if (!this.courses.isGuestWSAvailable()) {
      return false;
    }
    const { status, passwordrequired } = await this.courses.getCourseGuestEnrolmentInfo(instanceId, siteId);
    return status && !passwordrequired;
  }
}
