import { Component, input, output } from '@angular/core';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import type { CoreSiteListEntry } from '@core/sites/sites.records';

/** The accounts of which the user chooses one. */
@Component({
  selector: 'core-site-list',
  imports: [CoreExternalContentDirective],
  template: `
    <ul class="core-group">
      @for (site of sites(); track site.id) {
        <li>
          <button type="button" class="core-row" (click)="chosen.emit(site.id)">
            <img core-external-content alt="" [siteId]="site.id" [src]="site.avatar" />
            <div class="core-row-text">
              <h3>{{ site.fullName }}</h3>
              <small>{{ site.siteName }}</small>
              <small>{{ site.siteUrl }}</small>
            </div>
          </button>
        </li>
      }
    </ul>
  `,
})
export class CoreSiteListComponent {
  readonly sites = input.required<readonly CoreSiteListEntry[]>();
  /** The id of the site. */
  readonly chosen = output<string>();
}
