import { Component, computed, input } from '@angular/core';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreLocalFileComponent } from '@core/components/local-file/local-file';
import { isLocalEntry } from '@core/services/file-entries';
import type { CoreFileEntry } from '@core/services/files.records';
import { AddonModAssignProvider } from './assign.service';

/** The files that belong to something of an assignment, also those that wait on the device. */
@Component({
  selector: 'addon-mod-assign-files',
  imports: [CoreFileComponent, CoreLocalFileComponent],
  template: `
    <div class="core-group">
      @for (row of rows(); track row.file) {
        @if (row.local; as local) {
          <core-local-file [file]="local" />
        } @else {
          <core-file alwaysDownload [file]="row.file" [component]="component" [componentId]="componentId()" />
        }
      }
    </div>
  `,
  styles: `
    core-file,
    core-local-file {
      padding-inline-start: var(--space-4);
    }
  `,
})
export class AddonModAssignFilesComponent {
  readonly files = input.required<readonly CoreFileEntry[]>();
  /** The course module. */
  readonly componentId = input.required<number>();

  protected readonly component = AddonModAssignProvider.COMPONENT;
  protected readonly rows = computed(() =>
    this.files().map((file) => ({ file, local: isLocalEntry(file) ? file : undefined })),
  );
}
