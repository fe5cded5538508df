/*
 * Renders course activities as links with an icon, where there is one, and a name, or a short text
 * when the list is empty.
 */
import { Component, computed, inject, input } from '@angular/core';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import type { AddonCompetencyCourseModule } from '../competency.records';

/** The activities of a course in which a competency is learned. */
@Component({
  selector: 'addon-competency-modules',
  imports: [CoreExternalContentDirective, CoreFormatTextDirective, CoreLinkDirective, CoreTranslatePipe],
  template: `
    @for (module of rows(); track module.url) {
      <a core-link capture="true" [href]="module.url" [title]="module.title">
        @if (module.iconurl; as icon) {
          <img core-external-content class="core-module-icon" alt="" role="presentation" fallback="" [src]="icon" />
        }
        <core-format-text [text]="module.name" />
      </a>
    } @empty {
      {{ 'addon.competency.noactivities' | translate }}
    }
  `,
  styleUrl: './modules.scss',
})
export class AddonCompetencyModulesComponent {
  readonly modules = input.required<readonly AddonCompetencyCourseModule[]>();

  private readonly textUtils = inject(CoreTextUtilsProvider);

  /**
   * A title attribute shows tags as plain characters, so it gets the name without them, while the
   * visible name still goes through core-format-text. The title is added to a copy, which leaves
   * the records of the input untouched. Being computed, the names are cleaned again when the input
   * changes and not on each rendering.
   */
  protected readonly rows = computed(() =>
    this.modules().map((module) => ({ ...module, title: this.textUtils.cleanTags(module.name) })),
  );
}
