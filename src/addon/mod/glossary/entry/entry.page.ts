/*
 * Shows one glossary entry, with its author and date where the glossary's display format asks for
 * them. Opening and refreshing both go through fetchEntry, which reads the entry, then the
 * glossary it belongs to, and sets the two signals from which the computed values follow. A
 * successful reading also logs the view, unless that has been done. Approving is left to the
 * entry's page on the site, which approve opens.
 */
import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { Glossary, GlossaryEntry } from '@contract/glossary';
import { CoreFileListComponent } from '@core/components/file/file-list';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDateDayOrTimePipe } from '@core/pipes/date-day-or-time';
import { action } from '@core/services/action';
import type { CoreRefresher } from '@core/services/content';
import { CoreReading } from '@core/services/reading';
import { CoreSiteVisits } from '@core/sites/site-visits.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreUserPictureComponent } from '@core/user/user-picture';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModGlossaryProvider } from '../glossary.service';

/**
 * Display formats that name the author. They show the date as well, so the list below builds on
 * this one and adds the format that has a date but no author.
 */
const WITH_AUTHOR = ['fullwithauthor', 'encyclopedia'];
const WITH_DATE = [...WITH_AUTHOR, 'fullwithoutauthor'];

@Component({
  selector: 'page-addon-mod-glossary-entry',
  imports: [
    CoreDateDayOrTimePipe,
    CoreFileListComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    CoreUserPictureComponent,
    IonButton,
    IonContent,
  ],
  templateUrl: './entry.page.html',
  styles: `
    h2 {
      font-size: var(--text-large);
    }
    core-format-text {
      display: block;
      margin-bottom: var(--space-4);
    }
  `,
})
export class AddonModGlossaryEntryPage implements OnInit {
  readonly courseId = input.required<number>();
  readonly entryId = input.required<number>();

  private readonly glossaries = inject(AddonModGlossaryProvider);
  private readonly site = inject(CoreSitesProvider).getCurrentSite()!;
  private readonly siteId = this.site.getId();
  private readonly visits = inject(CoreSiteVisits);
  /**
   * Belongs to this page instance, so opening the entry anew logs again.
   */
  private isViewLogged = false;

  protected readonly component = AddonModGlossaryProvider.COMPONENT;
  protected readonly reading = new CoreReading(() => this.fetchEntry());
  protected readonly loaded = signal(false);
  protected readonly entry = signal<GlossaryEntry | undefined>(undefined);
  private readonly glossary = signal<Glossary | undefined>(undefined);
  protected readonly componentId = computed(() => this.glossary()?.coursemodule);
  /**
   * For 'fullwithoutauthor' this is false while showDate is true. A format in neither list shows
   * neither.
   */
  protected readonly showAuthor = computed(() => WITH_AUTHOR.includes(this.glossary()?.displayformat ?? ''));
  protected readonly showDate = computed(() => WITH_DATE.includes(this.glossary()?.displayformat ?? ''));
  /** What waits is seen by its author, and by those who approve it. */
  protected readonly canApprove = computed(() => this.entry()?.userid !== this.site.getUserId());
  protected readonly approve = action(() => {
    const address = `${this.site.getURL()}/mod/glossary/showentry.php?eid=${this.entryId()}`;
    return this.visits.open(address);
  });

  ngOnInit(): void {
    void this.fetchEntry();
  }

  protected async doRefresh(refresher: CoreRefresher): Promise<void> {
    // Invalidated before the reading, which could otherwise be answered with the entry already
    // kept. If this fails, the entry is read all the same.
    await this.glossaries.invalidateEntry(this.entryId(), this.siteId).catch(() => undefined);
    await this.fetchEntry();
    // Reached after a failed reading too, since fetchEntry handles its own errors. Otherwise the
    // refresher would keep spinning.
    refresher.complete();
  }

  /** Never fails: shows the user what went wrong. */
  private async fetchEntry(): Promise<void> {
    try {
      // One after the other, because only the entry tells which glossary it belongs to. They count
      // as one reading: if the glossary fails, the entry is not set either.
      const [entry, glossary] = await this.reading.knownFirst(async () => {
        const entry = await this.glossaries.getEntry(this.entryId(), this.siteId);
        return [entry, await this.glossaries.getGlossaryById(this.courseId(), entry.glossaryid, this.siteId)] as const;
      });
      // Both are set with no wait between them, so the page is not drawn with a new entry and an
      // old glossary.
      this.glossary.set(glossary);
      this.entry.set(entry);
      this.reading.succeeded();
      this.logView();
    } catch (error) {
      this.reading.failed(error, 'addon.mod_glossary.errorloadingentry');
    }
    this.loaded.set(true);
  }

  /** Once for a visit. */
  private logView(): void {
    if (!this.isViewLogged) {
      // Set before the request ends, so that a refresh in the meantime does not log a second time.
      // If logging fails it is taken back, and the next successful reading tries again; the user
      // is not told.
      this.isViewLogged = true;
      this.glossaries.logEntryView(this.entryId(), this.siteId).catch(() => (this.isViewLogged = false));
    }
  }
}
