import { Injectable, inject } from '@angular/core';
import type { CoreFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';

/** The files chosen in the edit form of each item, until another form takes its place. */
@Injectable({ providedIn: 'root' })
export class CoreFileSessionProvider {
  private readonly sites = inject(CoreSitesProvider);
  /** By site, then by component and item. */
  private readonly lists = new Map<string, Map<string, CoreFileEntry[]>>();

  getFiles(component: string, id: string | number, siteId = this.sites.getCurrentSiteId()): CoreFileEntry[] {
    return this.lists.get(siteId)?.get(getKey(component, id)) ?? [];
  }

  /** Keeps this very list, which the form changes in place. */
  setFiles(
    component: string,
    id: string | number,
    files: CoreFileEntry[],
    siteId = this.sites.getCurrentSiteId(),
  ): void {
    const lists = this.lists.get(siteId) ?? new Map<string, CoreFileEntry[]>();
    this.lists.set(siteId, lists.set(getKey(component, id), files));
  }

  clearFiles(component: string, id: string | number, siteId = this.sites.getCurrentSiteId()): void {
    this.lists.get(siteId)?.delete(getKey(component, id));
  }
}

function getKey(component: string, id: string | number): string {
  return `${component} ${id}`;
}
