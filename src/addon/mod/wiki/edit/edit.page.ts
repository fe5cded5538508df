import { Component, DestroyRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import type { SiteAnswer } from '@contract/functions';
import type { Wiki, WikiPage } from '@contract/wiki';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreWordsComponent } from '@core/components/unsent-work/words';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { LONGEST_TITLE } from '@core/services/lengths';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isReplaced, isTaken } from '@core/sync/row-state';
import type { CoreOfflineRow } from '@core/sync/rows';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { TabOwner } from '@platform/tab-owner';
import { AddonModWikiOfflineProvider } from '../wiki-offline.service';
import { isSamePlace } from '../wiki-subwikis.service';
import { AddonModWikiSyncProvider } from '../wiki-sync.service';
import type { AddonModWikiOfflinePage } from '../wiki.records';
import { AddonModWikiProvider } from '../wiki.service';

type Thing = Pick<AddonModWikiOfflinePage, 'wikiid' | 'pageid' | 'section' | 'timecreated'>;

/** The site keeps a lock for five minutes. */
const LOCK_RENEWAL = 60 * 1000;

/** Changes a page of the site, or a section of it, or writes a new page. */
@Component({
  selector: 'page-addon-mod-wiki-edit',
  imports: [
    CoreInputErrorsComponent,
    CoreLoadingComponent,
    CoreNoteComponent,
    CoreOlderDraftComponent,
    CorePageHeaderComponent,
    CoreRichTextEditorComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    CoreWordsComponent,
    IonButton,
    IonContent,
  ],
  templateUrl: './edit.page.html',
})
export class AddonModWikiEditPage implements OnInit {
  /** Links may not name it. */
  readonly courseId = input<number>();
  readonly wikiId = input<number>();
  readonly groupId = input(0);
  readonly userId = input(0);
  /** The page of the site that is changed, and the title of the section. */
  readonly pageId = input<number>();
  readonly section = input('');
  /** What a new page is to be called. */
  readonly pageTitle = input('');
  /** Of the page that waits on the device. */
  readonly timeCreated = input<number>();

  private readonly course = inject(CoreCourseProvider);
  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly offline = inject(AddonModWikiOfflineProvider);
  private readonly page = inject(CorePage);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly sync = inject(AddonModWikiSyncProvider);
  private readonly tabOwner = inject(TabOwner);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly wikis = inject(AddonModWikiProvider);
  private lockTimer?: ReturnType<typeof setInterval>;

  protected readonly longest = LONGEST_TITLE;
  protected readonly component = AddonModWikiProvider.COMPONENT;
  protected readonly contentControl = new FormControl<string | null>(null);
  protected readonly writing = new CoreWriting<AddonModWikiOfflinePage>(
    this.sync,
    () => this.hasDataChanged() && this.makeRow(),
  );
  protected readonly reading = new CoreReading(() => this.fetchPage());
  protected readonly loaded = signal(false);
  /** As it is while the user has changed nothing. */
  protected readonly original = signal<AddonModWikiOfflinePage | undefined>(undefined);
  protected readonly wiki = signal<Wiki | undefined>(undefined);
  protected readonly pageName = signal('');
  /** What somebody else has saved while the user was writing. */
  protected readonly newer = signal<string | undefined>(undefined);
  /** Why the lock could not be kept, in the words of the site. */
  protected readonly holder = signal('');
  protected readonly title = computed(() => {
    if (!this.pageId()) {
      return this.lang.instant('addon.mod_wiki.newpagehdr');
    }
    const name = this.section() || this.pageName();
    return name ? this.lang.instant('addon.mod_wiki.editingpage', { $a: name }) : this.lang.instant('core.edit');
  });

  constructor() {
    this.page.checkBeforeLeaving(() => this.writing.mayLeave());
    this.destroyRef.onDestroy(() => clearInterval(this.lockTimer));
  }

  async ngOnInit(): Promise<void> {
    await this.fetchPage();
    this.loaded.set(true);
  }

  protected fill({ title, content }: AddonModWikiOfflinePage): void {
    this.pageName.set(title);
    this.contentControl.setValue(content || null);
  }

  /** After a reload the form finds its draft by the title. */
  protected rename(title: string): void {
    this.pageName.set(title);
    this.page.keepParams({ pageTitle: title.trim() });
  }

  protected readonly save = action(async () => {
    const row = this.makeRow();
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.checkTitle(row);
      // Without the site nobody can tell whose text is newer.
      await this.writing.submit(row, !row.pageid);
      await this.leave(row);
    } catch (error) {
      if (CoreError.hasCode(error, 'changed')) {
        await this.showNewer();
      } else {
        void this.domUtils.showErrorModalDefault(error, 'addon.mod_wiki.errorsavingpage', true);
      }
    } finally {
      loading.dismiss();
    }
  });

  private async fetchPage(): Promise<void> {
    try {
      // The text itself comes with the lock, always new.
      const { page, wiki } = await this.reading.knownFirst(
        () => this.readPlace(),
        () => undefined,
      );
      this.wiki.set(wiki);
      const stored = await this.findStored(wiki.id);
      const thing = await this.findThing(wiki.id, stored);
      const opened = await this.writing.open(thing);
      if (!opened) {
        await this.page.stack.remove(this.page);
      } else if (this.destroyRef.destroyed) {
        return;
      } else if (stored && (await this.isSent(thing, opened.waiting))) {
        // The site was faster than the user.
        await this.domUtils.showAlertTranslated('core.notice', 'core.contenteditingsynced');
        await this.returnToWiki(wiki);
      } else if (opened.waiting && isReplaced(opened.waiting)) {
        // There the user chooses one of both versions first.
        await this.returnToWiki(wiki);
      } else {
        await this.fillForm(wiki, thing, page, opened.waiting);
        this.reading.succeeded();
      }
    } catch (error) {
      const pageid = this.pageId();
      await (pageid && this.writing.giveBack({ pageid, section: this.section() }, error));
      this.reading.failed(error, 'addon.mod_wiki.errorloadingpage');
    }
  }

  private async readPlace(): Promise<{ readonly page?: WikiPage; readonly wiki: Wiki }> {
    const page = this.pageId() ? await this.wikis.getPageContents(this.pageId()!, this.siteId) : undefined;
    const wikiid = page?.wikiid ?? this.wikiId()!;
    const courseId =
      this.courseId() ?? (await this.courseHelper.getModuleCourseIdByInstance(wikiid, 'wiki', this.siteId));
    return { page, wiki: await this.wikis.getWikiById(courseId, wikiid, this.siteId) };
  }

  /** The time of the page that waits on the device. Links lead to it by its title. */
  private async findStored(wikiid: number): Promise<number | undefined> {
    if (this.pageId() || this.timeCreated() || !this.pageTitle()) {
      return this.timeCreated();
    }
    const place = { wikiid, groupid: this.groupId(), userid: this.userId() };
    const waiting = await this.offline.find({ wikiid, pageid: 0 }, this.siteId);
    return waiting.find((row) => isSamePlace(row, place) && isSameTitle(row.title, this.pageTitle()))?.timecreated;
  }

  /** A new page goes on where its draft ended. */
  private async findThing(wikiid: number, time?: number): Promise<Thing> {
    const pageid = this.pageId();
    if (pageid) {
      return { wikiid, pageid, section: this.section(), timecreated: 0 };
    }
    const place = { wikiid, groupid: this.groupId(), userid: this.userId() };
    const stored = (await this.offline.find({ wikiid }, this.siteId)).map(({ timecreated }) => timecreated);
    const draft = (await this.sync.getDrafts(wikiid, this.siteId)).findLast(
      (row) =>
        !row.pageid &&
        isSamePlace(row, place) &&
        !stored.includes(row.timecreated) &&
        (!this.pageTitle() || row.title === this.pageTitle()),
    );
    const timecreated = time ?? draft?.timecreated ?? Date.now();
    return { wikiid, pageid: 0, section: '', timecreated };
  }

  private async isSent(thing: Thing, waiting?: CoreOfflineRow<AddonModWikiOfflinePage>): Promise<boolean> {
    return waiting ? isTaken(waiting) : !(await this.writing.findTyped({ ...thing, version: 0 }));
  }

  private async fillForm(
    { course: courseid, name }: Wiki,
    thing: Thing,
    page?: WikiPage,
    waiting?: AddonModWikiOfflinePage,
  ): Promise<void> {
    const { groupid, userid, title } = page ?? {
      groupid: this.groupId(),
      userid: this.userId(),
      title: this.pageTitle(),
    };
    const text = page ? await this.lockPage(page.id) : { content: '', version: 0 };
    const place = { subwikiid: 0, groupid, userid, courseid, name, title, caneditpage: true };
    const original = waiting ?? { ...thing, ...place, ...text };
    const typed = await this.writing.findTyped(original);
    this.fill(typed ?? original);
    this.original.set(original);
  }

  private async lockPage(pageId: number): Promise<SiteAnswer<'mod_wiki_start_page_edit'>> {
    const text = await this.reading.newOnly(() => this.wikis.lockPageForEditing(pageId, this.section(), this.siteId));
    if (!this.destroyRef.destroyed) {
      this.lockTimer ??= setInterval(() => void this.renewLock(pageId), LOCK_RENEWAL);
    }
    return text;
  }

  /** Once the lock is lost it may come back, and what is typed stays in any case. */
  private async renewLock(pageId: number): Promise<void> {
    if (this.tabOwner.state() === 'elsewhere') {
      // Its user goes on there, and this tab may stay open for days.
      return;
    }
    try {
      await this.wikis.renewPageLock(pageId, this.section(), this.siteId);
      this.holder.set('');
    } catch (error) {
      if (CoreError.isRefusal(error)) {
        this.holder.set(this.textUtils.cleanTags(error.error));
      }
    }
  }

  private hasDataChanged(): boolean {
    const original = this.original();
    const { title, content } = this.getTyped();
    return original !== undefined && (title !== original.title || content !== original.content);
  }

  private makeRow(): AddonModWikiOfflinePage {
    return { ...this.original()!, ...this.getTyped() };
  }

  private getTyped(): Pick<AddonModWikiOfflinePage, 'title' | 'content'> {
    const typed = this.contentControl.value ?? '';
    const isNew = typed && typed !== this.original()?.content;
    return { title: this.pageName().trim(), content: isNew ? this.textUtils.formatHtmlLines(typed) : typed };
  }

  /** Without the site too, so that no page that waits is refused later. */
  private async checkTitle({ pageid, title, timecreated, ...place }: AddonModWikiOfflinePage): Promise<void> {
    if (pageid) {
      return;
    }
    const there = await this.wikis.getSubwikiPages(place, this.siteId).catch(() => []);
    const waiting = (await this.offline.find({ pageid, wikiid: place.wikiid }, this.siteId)).filter(
      (row) => isSamePlace(row, place) && row.timecreated !== timecreated,
    );
    const isKnown = [...there, ...waiting].some((other) => isSameTitle(other.title, title));
    if (!title || isKnown) {
      throw new CoreError(
        'local',
        this.lang.instant(`addon.mod_wiki.${title ? 'pageexists' : 'titleshouldnotbeempty'}`),
      );
    }
  }

  /** Shows theirs above what the user typed, which takes its place when the user saves again. */
  private async showNewer(): Promise<void> {
    const original = this.original()!;
    try {
      const text = await this.lockPage(original.pageid);
      this.original.set({ ...original, ...text });
      this.newer.set(text.content);
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_wiki.errorsavingpage', true);
    }
  }

  /** A page that is new opens over the one from which the user came. */
  private async leave({ pageid, title, groupid: groupId, userid: userId }: AddonModWikiOfflinePage): Promise<void> {
    const { stack } = this.page;
    const wiki = this.wiki()!;
    const { coursemodule, course: courseId, firstpagetitle } = wiki;
    const isLeft = this.destroyRef.destroyed;
    await this.returnToWiki(wiki);
    if (!isLeft && !pageid && !this.timeCreated() && title !== firstpagetitle) {
      // It is saved, whether it can be shown or not.
      const module = await this.course.getModule(coursemodule, courseId, true, this.siteId).catch(() => undefined);
      await (module && stack.push('AddonModWikiIndexPage', { module, courseId, groupId, userId, pageTitle: title }));
    }
  }

  private returnToWiki({ coursemodule, course }: Wiki): Promise<void> {
    return this.courseHelper.returnToModule(this.page, coursemodule, this.siteId, course);
  }
}

function isSameTitle(one: string, other: string): boolean {
  return one.toLowerCase() === other.toLowerCase();
}
