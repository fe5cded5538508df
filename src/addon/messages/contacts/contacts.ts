import { Component, DestroyRef, type OnInit, computed, inject, linkedSignal } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreSearchBoxComponent } from '@core/components/forms/search-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreMoreRowsComponent } from '@core/components/more-rows';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonMessagesContact } from '../messages.records';
import { AddonMessagesProvider } from '../messages.service';
import { AddonMessagesSearch, ROWS_AT_ONCE } from '../search';

interface Kind {
  /** Key of its title. */
  readonly title: string;
  /** Those that are drawn. */
  readonly contacts: readonly AddonMessagesContact[];
  /** Of all. */
  readonly count: number;
}

/** Whom the user knows and whom they have blocked, or the people that a search has found. */
@Component({
  selector: 'addon-messages-contacts',
  imports: [
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreLoadingComponent,
    CoreMoreRowsComponent,
    CoreRefresherComponent,
    CoreSearchBoxComponent,
    CoreSplitRowDirective,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './contacts.html',
})
export class AddonMessagesContactsComponent implements OnInit {
  private readonly provider = inject(AddonMessagesProvider);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();

  protected readonly contacts = new CoreContent(
    () => this.provider.getContacts(this.siteId),
    { contacts: [], blocked: [] },
    'addon.messages.errorwhileretrievingcontacts',
  );
  protected readonly search = new AddonMessagesSearch((text) => this.provider.searchContacts(text, this.siteId));
  private readonly lists = computed((): readonly Omit<Kind, 'count'>[] => {
    const found = this.search.results();
    const { contacts, blocked } = this.contacts.value();
    return found
      ? [{ title: 'addon.messages.type_search', contacts: found }]
      : [
          { title: 'addon.messages.type_contacts', contacts },
          { title: 'addon.messages.type_blocked', contacts: blocked },
        ].filter((kind) => kind.contacts.length);
  });
  protected readonly count = computed(() => this.lists().reduce((sum, { contacts }) => sum + contacts.length, 0));
  /** How many of them are drawn. */
  protected readonly drawn = linkedSignal({ source: this.search.results, computation: () => ROWS_AT_ONCE });
  protected readonly kinds = computed((): readonly Kind[] => {
    let left = this.drawn();
    return this.lists().flatMap(({ title, contacts }, place) => {
      const shown = contacts.slice(0, left);
      left -= shown.length;
      return shown.length || !place ? [{ title, contacts: shown, count: contacts.length }] : [];
    });
  });

  constructor() {
    const observer = inject(CoreEventsProvider).on(
      AddonMessagesProvider.CONTACT_CHANGED_EVENT,
      () => this.contacts.reading.catchUp(),
      this.siteId,
    );
    inject(DestroyRef).onDestroy(() => observer.off());
  }

  ngOnInit(): void {
    void this.contacts.load();
  }

  protected refreshData(refresher: CoreRefresher): Promise<void> {
    return this.contacts.refresh(refresher, () => this.provider.invalidateContactsCache(this.siteId));
  }
}
