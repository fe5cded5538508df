import { Component, computed, input } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { isLocalEntry } from '@core/services/file-entries';
import type { CoreWords } from '@core/sync/work';
import { CoreFileComponent } from '../file/file';
import { CoreLocalFileComponent } from '../local-file/local-file';

/** What the user wrote, beside what the site has. */
@Component({
  selector: 'core-words',
  imports: [CoreFileComponent, CoreFormatTextDirective, CoreLocalFileComponent],
  template: `
    @if (words().text; as text) {
      <core-format-text [text]="text" />
    }
    @for (row of files(); track $index) {
      @if (row.local; as file) {
        <core-local-file [file]="file" />
      } @else {
        <core-file [file]="row.file!" />
      }
    }
  `,
  styles: `
    :host {
      display: block;
      max-height: 40vh;
      margin-block: var(--space-2);
      overflow: auto;
    }
  `,
})
export class CoreWordsComponent {
  readonly words = input.required<CoreWords>();

  protected readonly files = computed(() =>
    (this.words().files ?? []).map((file) => (isLocalEntry(file) ? { local: file } : { file })),
  );
}
