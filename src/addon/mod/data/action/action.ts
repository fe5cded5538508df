import { Component, computed, inject, input } from '@angular/core';
import type { Database } from '@contract/database';
import { CoreCommentsComponent } from '@core/comments/comments';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import type { AddonModDataEntry, AddonModDataMode } from '../data.records';

/** What an entry offers in a template, or tells of itself. */
@Component({
  selector: 'addon-mod-data-action',
  imports: [
    CoreCommentsComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreIconComponent,
    CoreLinkDirective,
    CoreTranslatePipe,
    CoreUserLinkDirective,
  ],
  templateUrl: './action.html',
  styleUrl: './action.scss',
})
export class AddonModDataActionComponent {
  readonly action = input.required<string>();
  readonly entry = input.required<AddonModDataEntry>();
  readonly mode = input.required<AddonModDataMode>();
  readonly database = input.required<Database>();

  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;

  /** The page of the site that shows the entry. */
  protected readonly url = computed(
    () => `${this.site.getURL()}/mod/data/view.php?d=${this.entry().dataid}&rid=${this.entry().id}`,
  );
}
