import { Injectable, inject } from '@angular/core';
import { CoreFileUploaderProvider } from '@core/fileuploader/fileuploader.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreFileProvider } from '@core/services/file.service';
import type { CoreLocalFileEntry } from '@core/services/files.records';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { CoreSharedFilesProvider } from './sharedfiles.service';

const CHOOSE_SITE = 'CoreSharedFilesChooseSitePage';

/** What the user is asked about shared files. */
@Injectable({ providedIn: 'root' })
export class CoreSharedFilesHelperProvider {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly files = inject(CoreFileProvider);
  private readonly init = inject(CoreInitDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly navigation = inject(CoreNavigation);
  private readonly sharedFiles = inject(CoreSharedFilesProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly uploader = inject(CoreFileUploaderProvider);
  /** The inbox is looked at when a file comes and when the app starts, which is the same moment. */
  private hasAskedForSite = false;
  /** The paths of those for which the user has answered. */
  private readonly wanted = new Set<string>();

  /** Takes one file after another from the inbox, until it is empty or the user has to choose a site. */
  readonly emptyInbox = action(async () => {
    try {
      while (await this.searchIOSNewSharedFiles()) {
        // On to the next one.
      }
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.sharedfiles.errorreadingfile', true);
    }
  });

  /**
   * For files that another app has just handed over.
   *
   * @param isWhole false when a file was lost on the way
   */
  async receive(isWhole: boolean): Promise<void> {
    await this.init.whenFirstPageShows();
    if (!isWhole) {
      await this.domUtils.showErrorModal('core.sharedfiles.errorreceivefile', true);
    }
    await this.emptyInbox();
  }

  /** Lets the user choose one of the site's shared files, to upload it. Fails when none is chosen. */
  async pickSharedFile(mimetypes?: readonly string[]): Promise<{ path: string; treated: false }> {
    const params = { mimetypes, isModal: true, pick: true };
    const file: CoreLocalFileEntry | undefined = await this.navigation.openModal('CoreSharedFilesListPage', params);
    if (!file) {
      throw new CoreError('cancelled', '');
    }
    const problem = this.uploader.isInvalidMimetype(mimetypes, file.fullPath);
    if (problem) {
      throw new CoreError('local', problem);
    }
    return { path: file.fullPath, treated: false };
  }

  /**
   * Takes at most one file from the inbox, and asks for its site when there are several, else whether it is wanted. Without
   * any site it waits for the first one. Answers whether the next file may follow.
   */
  async searchIOSNewSharedFiles(): Promise<boolean> {
    await this.init.whenFirstPageShows();
    await this.sharedFiles.sortInbox();
    const entry = this.isChoosing() ? undefined : await this.sharedFiles.checkIOSNewFiles().catch(() => undefined);
    if (!entry) {
      return false;
    }
    const [siteId, ...others] = await this.sites.getSitesIds();
    if (!siteId) {
      if (!this.hasAskedForSite) {
        this.hasAskedForSite = true;
        await this.domUtils.showErrorModal('core.sharedfiles.errorreceivefilenosites', true);
      }
      return false;
    }
    if (others.length) {
      await this.goToChooseSite(entry.fullPath);
      return false;
    }
    if (await this.isWanted(entry)) {
      await this.storeSharedFileInSite(entry, siteId);
    }
    return true;
  }

  /** For what the user did not share, or does not want any more. */
  async discard(files: readonly CoreLocalFileEntry[]): Promise<void> {
    try {
      await Promise.all(files.map((file) => this.sharedFiles.deleteInboxFile(file)));
    } catch (error) {
      await this.domUtils.showErrorModal(error);
    }
  }

  async goToChooseSite(filePath: string): Promise<void> {
    // A modal would hide the page below it.
    const stack = this.navigation.isCovered() ? this.navigation.currentStack() : this.navigation.rootStack();
    await stack.push(CHOOSE_SITE, { filePath });
  }

  /** Asks for another name when the site has a file of this one. A file that is not stored stays in the inbox. */
  async storeSharedFileInSite(entry: CoreLocalFileEntry, siteId = this.sites.getCurrentSiteId()): Promise<void> {
    this.sharedFiles.postpone(entry);
    try {
      await this.sharedFiles.storeFileInSite(entry, await this.findName(entry.name, siteId), siteId);
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.sharedfiles.errormovingfile', true);
      return;
    }
    await this.domUtils.showAlertTranslated('core.success', 'core.sharedfiles.successstorefile');
  }

  /** The name that the user chooses. Fails with a `CoreError` of the kind "cancelled" when they choose none. */
  async askRenameReplace(fileName: string, freeName: string): Promise<string> {
    const answer = await this.domUtils.showChoice(
      this.lang.instant('core.sharedfiles.sharedfiles'),
      this.lang.instant('core.sharedfiles.chooseactionrepeatedfile', { $a: this.textUtils.escapeHTML(freeName) }),
      {
        rename: this.lang.instant('core.sharedfiles.rename'),
        replace: this.lang.instant('core.sharedfiles.replace'),
      },
    );
    return answer === 'rename' ? freeName : fileName;
  }

  /**
   * One question for all that wait, since a web page may have sent them. Who leaves it without an answer is asked again at
   * the next start.
   */
  private async isWanted({ fullPath }: CoreLocalFileEntry): Promise<boolean> {
    if (!this.wanted.has(fullPath)) {
      const files = await this.sharedFiles.getInboxFiles();
      const answer = await this.askSaveDelete(files).catch(() => undefined);
      if (answer === 'save') {
        files.forEach((file) => this.wanted.add(file.fullPath));
      } else {
        files.forEach((file) => this.sharedFiles.postpone(file));
      }
      if (answer === 'delete') {
        await this.discard(files);
      }
    }
    return this.wanted.has(fullPath);
  }

  private askSaveDelete(files: readonly CoreLocalFileEntry[]): Promise<'delete' | 'save'> {
    const names = files.map(({ name }) => `<li>${this.textUtils.escapeHTML(name)}</li>`).join('');
    return this.domUtils.showChoice(
      this.lang.instant('core.sharedfiles.sharedfiles'),
      `<p>${this.lang.instant('core.sharedfiles.saveifshared')}</p><ul>${names}</ul>`,
      { delete: this.lang.instant('core.delete'), save: this.lang.instant('core.save') },
    );
  }

  private async findName(fileName: string, siteId: string): Promise<string> {
    const folder = this.sharedFiles.getSiteSharedFilesDirPath(siteId);
    const freeName = await this.files.getUniqueNameInFolder(folder, fileName);
    return freeName === fileName ? fileName : this.askRenameReplace(fileName, freeName);
  }

  private isChoosing(): boolean {
    return this.navigation.currentPage()?.name === CHOOSE_SITE;
  }
}
