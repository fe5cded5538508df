import { Component, DestroyRef, type OnInit, computed, inject } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreSearchBoxComponent } from '@core/components/forms/search-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import type { CoreRefresher } from '@core/course/resource-index-base';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreContent } from '@core/services/content';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { IonRefresher } from '@ionic/angular/ion-refresher';
import { IonRefresherContent } from '@ionic/angular/ion-refresher-content';
import type { AddonMessagesContact } from '../messages.records';
import { AddonMessagesProvider } from '../messages.service';
import { AddonMessagesSearch } from '../search';

interface Kind {
  /** Key of its title. */
  readonly title: string;
  readonly contacts: readonly AddonMessagesContact[];
}

/** Whom the user knows and whom they have blocked, or the people that a search has found. */
@Component({
  selector: 'addon-messages-contacts',
  imports: [
    CoreEmptyBoxComponent,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CoreSearchBoxComponent,
    CoreSplitRowDirective,
    CoreTranslatePipe,
    IonContent,
    IonRefresher,
    IonRefresherContent,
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
  protected readonly kinds = computed((): readonly Kind[] => {
    const found = this.search.results();
    const { contacts, blocked } = this.contacts.value();
    return found
      ? [{ title: 'addon.messages.type_search', contacts: found }]
      : [
          { title: 'addon.messages.type_contacts', contacts },
          { title: 'addon.messages.type_blocked', contacts: blocked },
        ].filter((kind) => kind.contacts.length);
  });
  protected readonly hasContacts = computed(() => this.kinds().some(({ contacts }) => contacts.length));

  constructor() {
    const observer = inject(CoreEventsProvider).on(
      AddonMessagesProvider.CONTACT_CHANGED_EVENT,
      () => this.contacts.reading.againQuietly(),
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
