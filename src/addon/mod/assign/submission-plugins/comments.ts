import { Component, inject, viewChild } from '@angular/core';
import { CoreCommentsComponent } from '@core/comments/comments';
import { CoreCommentsProvider } from '@core/comments/comments.service';
import { AddonModAssignSubmissionPluginBaseComponent } from './plugin-base';

const COMMENTS = { component: 'assignsubmission_comments', area: 'submission_comments' };

/** How much was said about a submission. A tap opens it. */
@Component({
  selector: 'addon-mod-assign-submission-comments',
  imports: [CoreCommentsComponent],
  template: `
    @if (submission().id) {
      <h2 class="core-heading">{{ plugin().name }}</h2>
      <div class="core-card">
        <core-comments
          contextLevel="module"
          [instanceId]="assign().cmid"
          [component]="comments.component"
          [itemId]="submission().id"
          [area]="comments.area"
          [title]="plugin().name"
        />
      </div>
    }
  `,
  host: { '(click)': 'showComments()' },
})
export class AddonModAssignSubmissionCommentsComponent extends AddonModAssignSubmissionPluginBaseComponent {
  private readonly provider = inject(CoreCommentsProvider);
  private readonly commentsComponent = viewChild(CoreCommentsComponent);

  protected readonly comments = COMMENTS;

  override invalidate(): Promise<void> {
    const { component, area } = COMMENTS;
    return this.provider.invalidateCommentsData('module', this.assign().cmid, component, this.submission().id, area);
  }

  protected showComments(): void {
    void this.commentsComponent()?.openComments();
  }
}
