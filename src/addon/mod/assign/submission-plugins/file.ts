/*
 * Shows the files of one submission part as a plain list or, while the part is edited, in a form
 * where they can be changed. The stored files are computed from the plugin record, and the edited
 * list begins as a copy of them. That copy goes to the file session under component, assignment id
 * and site, so whoever reads the session with the same keys finds what the form has changed.
 */
import { Component, computed, inject } from '@angular/core';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreFileSessionProvider } from '@core/fileuploader/file-session.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignSubmissionPluginBaseComponent } from './plugin-base';

/** The files of a submission. What the user chooses lies in the session of the form. */
@Component({
  selector: 'addon-mod-assign-submission-file',
  imports: [CoreFileListComponent, CoreAttachmentsComponent],
  template: `
    @if (edit()) {
      <h2 class="core-heading">{{ plugin().name }}</h2>
      <input type="hidden" name="files_filemanager" [value]="siteId" />
      <core-attachments
        [files]="chosen()"
        [maxSize]="configs()['maxsubmissionsizebytes']"
        [maxSubmissions]="configs()['maxfilesubmissions']"
        [component]="component"
        [componentId]="assign().cmid"
        [allowOffline]="allowOffline()"
        [acceptedTypes]="configs()['filetypeslist']"
      />
    } @else if (files().length) {
      <h2 class="core-heading">{{ plugin().name }}</h2>
      <core-file-list [component]="component" [files]="files()" [componentId]="assign().cmid" />
    }
  `,
})
export class AddonModAssignSubmissionFileComponent extends AddonModAssignSubmissionPluginBaseComponent {
  private readonly assignments = inject(AddonModAssignProvider);
  private readonly session = inject(CoreFileSessionProvider);

  /** The form goes on for a moment when its account is left. */
  protected readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  protected readonly files = computed(() => this.assignments.getSubmissionPluginAttachments(this.plugin()));
  /** The list that the form changes in place. */
  protected readonly chosen = computed(() => {
    // The copy keeps changes in the form away from the array of `files()`. One and the same array
    // then goes to the session and to the template: a second copy in either place would part what
    // the user sees from what the session holds.
    const chosen = [...this.files()];
    // Runs when the template first reads `chosen()`, so only while editing. Should `files()` or
    // the assignment change, it runs again and the session gets a new copy of the stored files.
    this.session.setFiles(this.component, this.assign().id, chosen, this.siteId);
    return chosen;
  });
}
