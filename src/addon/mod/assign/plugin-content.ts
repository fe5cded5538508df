/*
 * Turns one plugin record into a heading, a text card and a file list. Text and files are computed
 * from the `plugin` input through the assignment service, so they follow a new record by
 * themselves. With an empty text and no files the template draws nothing, not even the warning,
 * whose badge sits inside the same condition.
 */
import { Component, computed, inject, input } from '@angular/core';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { AssignPluginRecord } from './assign.records';
import { AddonModAssignProvider } from './assign.service';

/** Name, text and files of a part that has no component of its own. Shows nothing when it holds neither. */
@Component({
  selector: 'addon-mod-assign-plugin-content',
  imports: [CoreFileListComponent, CoreFormatTextDirective, CoreTranslatePipe],
  template: `
    @if (text() || files().length) {
      <h2 class="core-heading">
        {{ plugin().name }}
        @if (warning(); as warning) {
          <span class="core-badge">{{ warning | translate }}</span>
        }
      </h2>
      @if (text()) {
        <div class="core-card">
          <core-format-text
            maxHeight="80"
            fullOnClick="true"
            [fullTitle]="plugin().name"
            [text]="text()"
            [component]="component"
            [componentId]="componentId()"
          />
        </div>
      }
      <core-file-list [component]="component" [files]="files()" [componentId]="componentId()" />
    }
  `,
})
export class AddonModAssignPluginContentComponent {
  readonly plugin = input.required<AssignPluginRecord>();
  /** The course module. */
  readonly componentId = input.required<number>();
  /** Translation key: that the app does not know the part. */
  readonly warning = input('');

  private readonly assignments = inject(AddonModAssignProvider);

  /**
   * A template reaches only the members of its component, so the static constant needs a field.
   */
  protected readonly component = AddonModAssignProvider.COMPONENT;
  /**
   * An empty string counts as no text in the template, so a part with files alone gets its heading
   * and list but no card.
   */
  protected readonly text = computed(() => this.assignments.getSubmissionPluginText(this.plugin()));
  protected readonly files = computed(() => this.assignments.getSubmissionPluginAttachments(this.plugin()));
}
