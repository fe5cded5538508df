/*
 * Reads an assignment, whether the user may view submissions, and the grading summary, and
 * publishes them as signals for the template. The class fills in hooks of its base class for
 * reading, invalidating, logging and matching sync events. A grade event for the same assignment
 * loads the content again. A successful read ends by reloading the embedded submission component,
 * if it is on the page.
 */
import { Component, inject, signal, viewChild } from '@angular/core';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseActivityIndexBase } from '@core/course/activity-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseUnsentNoteComponent } from '@core/course/module/unsent-note';
import type { CoreAutoSynced } from '@core/sync/road';
import { AddonModAssignSyncProvider } from '../assign-sync.service';
import type { AssignGradingSummary, AssignRecord, AssignSynced } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignSubmissionComponent } from '../submission/submission';
import { AddonModAssignGradingSummaryComponent } from './grading-summary';

/** What is asked for, and what the learner has made of it, or the whole class when the teacher looks. */
@Component({
  selector: 'addon-mod-assign-index',
  imports: [
    CoreFileListComponent,
    AddonModAssignGradingSummaryComponent,
    AddonModAssignSubmissionComponent,
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreCourseUnsentNoteComponent,
    CoreLoadingComponent,
  ],
  templateUrl: './index.html',
})
export class AddonModAssignIndexComponent extends CoreCourseActivityIndexBase {
  readonly component = AddonModAssignProvider.COMPONENT;
  protected readonly syncService = inject(AddonModAssignSyncProvider);

  private readonly assignments = inject(AddonModAssignProvider);
  private readonly submissionComponent = viewChild(AddonModAssignSubmissionComponent);

  protected readonly assign = signal<AssignRecord | undefined>(undefined);
  protected readonly canViewSubmissions = signal(false);
  /** For teachers. */
  protected readonly summary = signal<AssignGradingSummary | undefined>(undefined);

  /**
   * The event names the assignment by its instance number, so it is compared with `getSyncId()`
   * and not with the course module's id. Grades given in other assignments stop at the `&&` and
   * load nothing.
   */
  private readonly gradeObserver = this.events.on(
    AddonModAssignProvider.GRADED_EVENT,
    ({ assignmentId }) => assignmentId === this.getSyncId() && this.loadContent(),
    this.siteId,
  );

  override ngOnDestroy(): void {
    super.ngOnDestroy();
    // This subscription belongs to the class itself. Left on, it would still call `loadContent`
    // for a component that is gone.
    this.gradeObserver.off();
  }

  protected async fetchContent(): Promise<void> {
    const { id, instance } = this.module();
    // The three reads run side by side. If one fails, the await throws before a signal is set, so
    // the page never mixes new and old values.
    const [assign, { canviewsubmissions }, { gradingsummary }] = await Promise.all([
      this.assignments.getAssignment(this.courseId(), id, this.siteId),
      this.assignments.getSubmissions(instance, this.siteId),
      // The learner's submission below asks for it, too.
      this.assignments.getSubmissionStatus(instance, undefined, this.siteId),
    ]);
    this.canViewSubmissions.set(canviewsubmissions);
    // Cleared for those who may not view submissions, whatever the status answer contains.
    this.summary.set(canviewsubmissions ? gradingsummary : undefined);
    this.attachments.set(assign.introattachments);
    this.assign.set(assign);
    this.describe(assign);
    // The child exists only once the template has drawn it, so there may be nothing to reload yet;
    // `?.` then skips the step.
    await this.submissionComponent()?.reloadSubmission();
  }

  protected async invalidateContent(): Promise<void> {
    await this.assignments.invalidateContent(this.module().id, this.courseId(), this.siteId);
  }

  protected override logView(): Promise<void> {
    return this.assignments.logView(this.module().instance, this.siteId);
  }

  protected override concerns(event: CoreAutoSynced & AssignSynced): boolean {
    return event.assignId === this.getSyncId();
  }

  /**
   * The instance number, not the course module's id. Grade events and sync events are both matched
   * against it.
   */
  protected getSyncId(): number {
    return this.module().instance;
  }

  /** The user has changed what waits on the device. */
  protected async findOffline(): Promise<void> {
    await this.beforeFetch(false, false);
  }
}
