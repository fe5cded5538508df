/*
 * Collects what the enabled handlers offer for one user and keeps the result in a single list of
 * signals shared by the app. getProfileHandlersFor returns the list at once and starts build,
 * which fills it later; findEntries waits for the handlers and the course options, asks each
 * handler whether it applies, and keeps the order of priority. A request counter makes sure that
 * only the latest build writes its result.
 */
import { Injectable, type Signal, inject, signal } from '@angular/core';
import type { CourseOptions } from '@contract/courses';
import { CoreCoursesProvider } from '@core/courses/courses.service';
import { CoreDelegateBase } from '@core/sites/delegate-base';
import type { CoreUserProfile, CoreUserProfileDisplayData, CoreUserProfileHandler } from './user.records';

export interface CoreUserProfileHandlerEntry {
  readonly name: string;
  readonly priority: number;
  /**
   * Always set here, as toEntry fills in a default for handlers that leave it out.
   */
  readonly type: NonNullable<CoreUserProfileHandler['type']>;
  readonly data: CoreUserProfileDisplayData;
}

/**
 * Both are undefined when the site cannot tell them, and handlers receive them like that.
 */
interface Options {
  readonly navOptions?: CourseOptions;
  readonly admOptions?: CourseOptions;
}

/** What can be done on the profile of a user. */
@Injectable({ providedIn: 'root' })
export class CoreUserDelegate extends CoreDelegateBase<CoreUserProfileHandler> {
  private readonly courses = inject(CoreCoursesProvider);
  private readonly userHandlers = signal<readonly CoreUserProfileHandlerEntry[]>([]);
  private readonly userHandlersLoaded = signal(false);
  /**
   * Numbers the builds. If build 1 is still waiting when build 2 starts, the counter is 2, so
   * build 1 finds 1 !== 2 and drops its entries.
   */
  private requests = 0;
  /** The user and the course to which the list belongs. */
  private subject = '';

  constructor() {
    super('CoreUserDelegate');
  }

  /**
   * The entries for this user, highest priority first. There is one list for the whole app, that of the last call: a
   * profile page asks again whenever it becomes visible.
   */
  getProfileHandlersFor(user: CoreUserProfile, courseId?: number): Signal<readonly CoreUserProfileHandlerEntry[]> {
    // User 7 in course 5 gives "7 5", and without a course "7 undefined", so the same user in
    // another course is another subject.
    const subject = `${user.id} ${courseId}`;
    if (subject !== this.subject) {
      // What can be done with one user must not stand beside another one.
      this.clearUserHandlers();
      this.subject = subject;
    }
    // Not awaited: the caller gets the signal now and sees the entries when they arrive. For an
    // unchanged subject the earlier entries stay visible meanwhile.
    void this.build(user, courseId);
    return this.userHandlers;
  }

  /** Whether the list is complete. */
  areHandlersLoaded(): boolean {
    return this.userHandlersLoaded();
  }

  clearUserHandlers(): void {
    this.userHandlersLoaded.set(false);
    this.userHandlers.set([]);
  }

  private async build(user: CoreUserProfile, courseId?: number): Promise<void> {
    const request = ++this.requests;
    // A failure ends as an empty list that still counts as loaded, so a page does not wait
    // forever.
    const entries = await this.findEntries(user, courseId).catch((error) => {
      this.logger.warn('What can be done with a user is not known', error);
      return [];
    });
    if (request === this.requests) {
      this.userHandlers.set(entries);
      this.userHandlersLoaded.set(true);
    }
  }

  private async findEntries(user: CoreUserProfile, courseId?: number): Promise<CoreUserProfileHandlerEntry[]> {
    // The handlers are read only after whenLoaded, as the enabled ones may not be known before.
    const [{ navOptions, admOptions }] = await Promise.all([this.getOptions(courseId), this.whenLoaded()]);
    const handlers = [...this.enabledHandlers().values()].sort((one, other) => other.priority - one.priority);
    // Promise.all keeps the order of its input, so the entries stay sorted however late a handler
    // answers.
    const entries = await Promise.all(
      handlers.map(async (handler) => {
        // One handler that fails, in its check or in giving its display data, loses only its own
        // entry.
        try {
          const isEnabled = await handler.isEnabledForUser(user, courseId, navOptions, admOptions);
          return isEnabled ? [toEntry(handler, user, courseId)] : [];
        } catch (error) {
          this.logger.warn(`The handler ${handler.name} does not tell whether it serves the user`, error);
          return [];
        }
      }),
    );
    return entries.flat();
  }

  /**
   * An undefined course id falls back to the site home.
   */
  private async getOptions(courseId = this.sites.getCurrentSiteHomeId()): Promise<Options> {
    if (!this.courses.canGetAdminAndNavOptions()) {
      return {};
    }
    const courses = await this.courses.getUserCourses(true);
    const options = await this.courses.getCoursesAdminAndNavOptions(courses.map(({ id }) => id));
    // The options are keyed by course id; a course without an entry leaves them undefined.
    return { navOptions: options.navOptions[courseId], admOptions: options.admOptions[courseId] };
  }
}

function toEntry(
  handler: CoreUserProfileHandler,
  user: CoreUserProfile,
  courseId?: number,
): CoreUserProfileHandlerEntry {
  const { name, priority, type = 'newpage' } = handler;
  return { name, priority, type, data: handler.getDisplayData(user, courseId) };
}
