import { Component, computed, input } from '@angular/core';
import { CoreLocalFileComponent } from '@core/components/local-file/local-file';
import { isLocalEntry } from '@core/services/file-entries';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreFileComponent } from './file';

/** The files that belong to something, also those that wait on the device. */
@Component({
  selector: 'core-file-list',
  imports: [CoreFileComponent, CoreLocalFileComponent],
  template: `
    <div class="core-group">
      @for (row of rows(); track row.file) {
        @if (row.local; as local) {
          <core-local-file [file]="local" />
        } @else {
          <core-file alwaysDownload [file]="row.file" [component]="component()" [componentId]="componentId()" />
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
export class CoreFileListComponent {
  readonly files = input.required<readonly CoreFileEntry[]>();
  /** Of the activity that keeps them. */
  readonly component = input.required<string>();
  /** The course module. */
  readonly componentId = input.required<number>();

  protected readonly rows = computed(() =>
    this.files().map((file) => ({ file, local: isLocalEntry(file) ? file : undefined })),
  );
}
