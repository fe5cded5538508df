import { Component, OnInit, computed, inject, input, linkedSignal, output, signal } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreSiteListEntry } from '@core/sites/sites.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** Lets the user choose one of the stored sites in which somebody is logged in. */
@Component({
  selector: 'core-site-picker',
  imports: [CoreTranslatePipe],
  template: `
    <label class="core-field">
      <span>{{ 'core.site' | translate }}</span>
      <select #picker (change)="choose(picker.value)">
        @for (site of sites(); track site.id) {
          <option [value]="site.id" [selected]="site.id === selectedSite()">{{ site.fullNameAndSiteName }}</option>
        }
      </select>
    </label>
  `,
})
export class CoreSitePickerComponent implements OnInit {
  /** Id of the site that is chosen first; without one it is the current site. */
  readonly initialSite = input<string>();
  readonly siteSelected = output<string>();

  private readonly lang = inject(CoreLangProvider);
  private readonly sitesProvider = inject(CoreSitesProvider);
  private readonly entries = signal<readonly CoreSiteListEntry[]>([]);

  protected readonly selectedSite = linkedSignal(
    () => this.initialSite() || this.sitesProvider.getCurrentSiteId() || undefined,
  );
  protected readonly sites = computed(() =>
    this.entries().map(({ id, fullName: fullname, siteName: sitename }) => ({
      id,
      fullNameAndSiteName: this.lang.instant('core.fullnameandsitename', { fullname, sitename }),
    })),
  );

  async ngOnInit(): Promise<void> {
    this.entries.set(await this.findSites().catch(() => []));
  }

  protected choose(siteId: string): void {
    this.selectedSite.set(siteId);
    this.siteSelected.emit(siteId);
  }

  /** What one that is logged out has here is only for whoever knows its password. */
  private async findSites(): Promise<CoreSiteListEntry[]> {
    const entries = await this.sitesProvider.getSites();
    const sites = await Promise.all(entries.map(({ id }) => this.sitesProvider.getSite(id)));
    return entries.filter((_, index) => !sites[index].isLoggedOut());
  }
}
