import { Component, type OnInit, inject, input, signal } from '@angular/core';
import { FormControl } from '@angular/forms';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreOlderDraftComponent } from '@core/components/unsent-work/older-draft';
import { CoreCourseHelperProvider } from '@core/course/course-helper.service';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import type { CoreFileEntry } from '@core/services/files.records';
import { LONGEST_TITLE } from '@core/services/lengths';
import { CoreReading } from '@core/services/reading';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused, isReplaced } from '@core/sync/row-state';
import { listFiles } from '@core/sync/unsent-files.service';
import { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModWorkshopSubmissionSync } from '../submission-sync.service';
import type {
  AddonModWorkshopOfflineSubmission,
  AddonModWorkshopRecord,
  AddonModWorkshopSubmissionChangedData,
} from '../workshop.records';
import { AddonModWorkshopProvider } from '../workshop.service';

interface OpenedForm {
  readonly workshop: AddonModWorkshopRecord;
  /** As it is while the user has changed nothing. */
  readonly row: AddonModWorkshopOfflineSubmission;
  /** What the user changes: that of the site, or what waits on the device. */
  readonly original: { readonly title: string; readonly content: string; readonly files: readonly CoreFileEntry[] };
  readonly onlineFiles: readonly CoreFileEntry[];
  readonly isWaiting: boolean;
}

/** Writes the user's own submission. */
@Component({
  selector: 'page-addon-mod-workshop-edit-submission',
  imports: [
    CoreAttachmentsComponent,
    CoreInputErrorsComponent,
    CoreLoadingComponent,
    CoreMarkRequiredDirective,
    CoreOlderDraftComponent,
    CorePageHeaderComponent,
    CoreRichTextEditorComponent,
    CoreSendsByButtonDirective,
    CoreTranslatePipe,
    IonButton,
    IonContent,
  ],
  templateUrl: './edit-submission.page.html',
})
export class AddonModWorkshopEditSubmissionPage implements OnInit {
  readonly moduleId = input.required<number>();
  readonly courseId = input.required<number>();

  private readonly courseHelper = inject(CoreCourseHelperProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly page = inject(CorePage);
  private readonly siteId = inject(CoreSitesProvider).getCurrentSiteId();
  private readonly submissionSync = inject(AddonModWorkshopSubmissionSync);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  private readonly workshops = inject(AddonModWorkshopProvider);

  protected readonly longest = LONGEST_TITLE;
  protected readonly component = AddonModWorkshopProvider.COMPONENT;
  protected readonly writing = new CoreWriting<AddonModWorkshopOfflineSubmission>(this.submissionSync, () =>
    this.findChanges(),
  );
  protected readonly reading = new CoreReading(() => this.fetchSubmission());
  protected readonly loaded = signal(false);
  protected readonly opened = signal<OpenedForm | undefined>(undefined);
  protected readonly title = signal('');
  protected readonly content = new FormControl<string | null>(null);
  /** The list changes in place. */
  protected readonly files = signal<CoreFileEntry[]>([]);

  constructor() {
    this.page.checkBeforeLeaving(() => this.writing.mayLeave());
  }

  async ngOnInit(): Promise<void> {
    await this.fetchSubmission();
    this.loaded.set(true);
  }

  protected readonly save = action(async () => {
    const { row, isWaiting } = this.opened()!;
    const changed = this.findChanges() ?? (isWaiting ? row : undefined);
    if (changed && !(await this.isComplete())) {
      return;
    }
    try {
      await (changed && this.submit(changed));
      await this.returnToModule();
    } catch (error) {
      void this.domUtils.showErrorModalDefault(error, 'addon.mod_workshop.errorsave', true);
    }
  });

  protected fill({ title, content, attachments }: AddonModWorkshopOfflineSubmission): void {
    const { original } = this.opened()!;
    this.title.set(title ?? original.title);
    this.content.setValue(content ?? original.content);
    this.files.set([...(attachments === null ? original.files : listFiles(attachments))]);
  }

  private async fetchSubmission(): Promise<void> {
    try {
      const workshop = await this.reading.knownFirst(
        () => this.workshops.getWorkshop(this.courseId(), this.moduleId(), this.siteId),
        () => undefined,
      );
      const opened = await this.writing.open({ workshopid: workshop.id });
      if (!opened) {
        await this.page.stack.remove(this.page);
      } else if (opened.waiting && isReplaced(opened.waiting) && !opened.waiting.deleting) {
        // There the user chooses one of both versions first.
        await this.returnToModule();
      } else {
        // A deletion that the site has refused holds the words as they were then.
        const isOver = opened.waiting?.deleting && isRefused(opened.waiting);
        await this.openForm(workshop, isOver ? undefined : opened.waiting);
        this.reading.succeeded();
      }
    } catch (error) {
      this.reading.failed(error, 'addon.mod_workshop.errorgetsubmission');
    }
  }

  private async openForm(workshop: AddonModWorkshopRecord, waiting?: AddonModWorkshopOfflineSubmission): Promise<void> {
    await this.workshops.invalidateContent(this.siteId);
    const { opened, typed } = await this.reading.knownFirst(
      async () => {
        const opened = await this.readForm(workshop, waiting);
        return { opened, typed: await this.writing.findTyped(opened.row) };
      },
      async () => {
        const newer = await this.readForm(workshop, waiting);
        if (await this.writing.isUntouched()) {
          this.show(newer);
        }
      },
    );
    this.show(opened, typed);
  }

  private show(opened: OpenedForm, typed = opened.row): void {
    this.opened.set(opened);
    this.fill(typed);
  }

  private async readForm(
    workshop: AddonModWorkshopRecord,
    waiting?: AddonModWorkshopOfflineSubmission,
  ): Promise<OpenedForm> {
    const current = await this.workshops.getUserSubmission(workshop.id, this.siteId);
    const unchanged = this.submissionSync.makeRow(workshop, current, this.siteId);
    // Whoever changes it does not want to delete it.
    const row = { ...unchanged, ...waiting, deleting: false };
    const onlineFiles = current?.attachmentfiles ?? row.onlinefiles ?? [];
    const original = {
      title: row.title ?? current?.title ?? '',
      content: row.content ?? current?.content ?? '',
      files: row.attachments === null ? onlineFiles : listFiles(row.attachments),
    };
    return { workshop, row, original, onlineFiles, isWaiting: row.title !== null };
  }

  private findChanges(): AddonModWorkshopOfflineSubmission | undefined {
    const opened = this.opened();
    if (!opened) {
      return undefined;
    }
    const { original, onlineFiles, row } = opened;
    const [title, content, files] = [this.title(), this.content.value ?? '', [...this.files()]];
    const isSameText = title === original.title && content === original.content;
    if (isSameText && !this.uploader.areFileListDifferent(files, original.files)) {
      return undefined;
    }
    // Files that wait may have arrived already: the site is told of those that are left.
    const areNew = row.attachments !== null || this.uploader.areFileListDifferent(files, onlineFiles);
    const attachments = areNew ? files : null;
    return { ...row, title, content: this.textUtils.formatHtmlLines(content), attachments, deleting: false };
  }

  /** Tells what is missing. On the device it would wait in vain. */
  private async isComplete(): Promise<boolean> {
    const hasContent = this.content.value || this.files().length;
    if (this.title().trim() && hasContent) {
      return true;
    }
    const missing = this.title().trim() ? 'submissionrequiredcontent' : 'submissionrequiredtitle';
    await this.domUtils.showAlertTranslated('core.notice', `addon.mod_workshop.${missing}`);
    return false;
  }

  private async submit(row: AddonModWorkshopOfflineSubmission): Promise<void> {
    const loading = this.domUtils.showModalLoading('core.sending', true);
    try {
      await this.writing.submit(row);
    } finally {
      loading.dismiss();
    }
    const change: AddonModWorkshopSubmissionChangedData = { workshopId: row.workshopid };
    this.events.trigger(AddonModWorkshopProvider.SUBMISSION_CHANGED, change, this.siteId);
  }

  private returnToModule(): Promise<void> {
    return this.courseHelper.returnToModule(this.page, this.moduleId(), this.siteId, this.courseId());
  }
}
