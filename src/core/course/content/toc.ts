import { Component, inject, input } from '@angular/core';
import { CorePopover } from '@core/navigation/popover';

export interface CoreTocEntry {
  /** Missing: a heading, which leads nowhere. */
  readonly id?: string;
  readonly title: string;
  /** How deep it lies, from 0. */
  readonly level: number;
}

/** The parts of an activity, for a popover that closes with the id of the chosen one. */
@Component({
  selector: 'core-course-toc',
  template: `
    <ul class="core-group">
      @for (entry of entries(); track $index) {
        <li>
          <button
            type="button"
            class="core-row"
            [class.heading]="entry.id === undefined"
            [style.--level]="entry.level"
            [attr.aria-current]="entry.id !== undefined && entry.id === current() ? 'true' : null"
            (click)="popover.close(entry.id)"
          >
            <span class="core-row-text">{{ entry.title }}</span>
          </button>
        </li>
      }
    </ul>
  `,
  styleUrl: './toc.scss',
})
export class CoreCourseTocComponent {
  readonly entries = input<readonly CoreTocEntry[]>([]);
  readonly current = input<string>();

  protected readonly popover = inject(CorePopover);
}
