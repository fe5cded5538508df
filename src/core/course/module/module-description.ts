import { Component, computed, input } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';

/** In pixels. A tap shows the rest. */
const MAX_HEIGHT = 120;

/** What the teacher says of an activity, above its content. */
@Component({
  selector: 'core-course-module-description',
  imports: [CoreFormatTextDirective],
  template: `
    @if (description()) {
      <core-format-text
        fullOnClick="true"
        [text]="description()"
        [maxHeight]="maxHeight()"
        [component]="component()"
        [componentId]="componentId()"
      />
      @if (note()) {
        <p>{{ note() }}</p>
      }
    }
  `,
  styles: `
    :host {
      display: block;
      color: var(--ink-soft);
    }
    :host(:not(:empty)) {
      margin-bottom: var(--space-6);
    }
    p {
      margin-top: var(--space-1);
      font-size: var(--text-small);
    }
  `,
})
export class CoreCourseModuleDescriptionComponent {
  readonly description = input<string>();
  readonly note = input<string>();
  /** Owner of the files that the description shows. */
  readonly component = input<string>();
  readonly componentId = input<number>();
  /** Any value but "false" shows the whole text. */
  readonly showFull = input<boolean | string>(false);

  protected readonly maxHeight = computed(() => (this.showFull() && this.showFull() !== 'false' ? 0 : MAX_HEIGHT));
}
