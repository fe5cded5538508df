/*
 * Makes two files in memory and shows them, next to files addressed on the current site, in
 * attachment forms and in rows. The first form and the local rows wait for signals that ngOnInit
 * sets at its end, while the other parts are drawn at once. The form and its Send button get the
 * same array. The answer signal takes both the result of sending and the taps on the last row.
 */
import { Component, OnInit, inject, signal } from '@angular/core';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreLocalFileComponent } from '@core/components/local-file/local-file';
import { CoreChosenFiles } from '@core/fileuploader/chosen-files.service';
import { CoreFileUploaderHelperProvider } from '@core/fileuploader/fileuploader-helper.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { toLocalEntry } from '@core/services/file-entries';
import type { CoreDownloadableFile, CoreFileEntry, CoreLocalFileEntry } from '@core/services/files.records';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * 119 characters long: 12 before the repeated part, 6 times 15 within it and 17 after it. That is
 * too long for a narrow row, yet below the 255 that common file systems allow for a name.
 */
const LONG_NAME = `A name that ${'goes on and on '.repeat(6)}until its end.odt`;

/** Rows of files, and forms that take files. The first form can be sent to a draft area. */
@Component({
  selector: 'page-files-example',
  imports: [
    CoreAttachmentsComponent,
    CoreFileComponent,
    CoreLocalFileComponent,
    CorePageHeaderComponent,
    IonButton,
    IonContent,
  ],
  template: `
    <core-page-header>Files</core-page-header>
    <ion-content class="ion-padding">
      @if (files(); as files) {
        <section aria-labelledby="mixed">
          <h2 class="core-heading" id="mixed">A form with files of the site and of the device</h2>
          <core-attachments
            allowOffline
            acceptedTypes="image,.pdf,.txt"
            component="gallery"
            componentId="1"
            maxSize="1048576"
            maxSubmissions="5"
            [files]="files"
          />
          <ion-button (click)="send(files)">Send</ion-button>
          <p role="status">{{ answer() }}</p>
        </section>
      }
      <section aria-labelledby="picture">
        <h2 class="core-heading" id="picture">One picture</h2>
        <core-attachments acceptedTypes="image" maxSubmissions="1" [files]="none" />
      </section>
      <section aria-labelledby="rows">
        <h2 class="core-heading" id="rows">Rows</h2>
        <core-file component="gallery" componentId="2" [file]="siteFile" />
        <core-file component="gallery" componentId="2" [file]="missingFile" />
        @if (chosen(); as file) {
          <core-local-file [file]="file" />
          <core-local-file overrideClick [file]="file" (onClick)="answer.set('Tapped ' + $event.name)" />
        }
      </section>
    </ion-content>
  `,
  styles: 'section { max-width: 640px; margin: 0 auto 32px; } h2 { font-size: 1.125rem; }',
})
export class FilesExample implements OnInit {
  protected readonly files = signal<CoreFileEntry[] | undefined>(undefined);
  protected readonly chosen = signal<CoreLocalFileEntry | undefined>(undefined);
  /**
   * A separate array, so the picture form starts empty and shares no entries with the first form.
   */
  protected readonly none: CoreFileEntry[] = [];
  protected readonly answer = signal('');

  private readonly chosenFiles = inject(CoreChosenFiles);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly uploaderHelper = inject(CoreFileUploaderHelperProvider);

  /**
   * Calls makeSiteFile while the fields are being set, and that reads this.sites. Fields are set
   * from top to bottom, so the inject of the sites service has to stay above this line.
   */
  protected readonly siteFile = this.makeSiteFile('logo.svg');
  protected readonly missingFile = this.makeSiteFile('missing.pdf');

  async ngOnInit(): Promise<void> {
    // keep returns its entry at once, before the content has been read, so both files are under
    // way before the first await.
    const waiting = this.chosenFiles.keep(new File(['Waiting to be sent'], 'waiting.txt'));
    const chosen = this.chosenFiles.keep(new File(['Just chosen'], LONG_NAME));
    // Waits for both readings together, so neither file is shown before it can be used. If one
    // fails, the signals below stay undefined.
    await Promise.all([waiting, chosen].map((file) => this.chosenFiles.whenRead(file)));
    this.chosen.set(chosen);
    // Mixes the two kinds of entries that the form takes: one with an address on the site, and one
    // built from a path on the device.
    this.files.set([this.siteFile, toLocalEntry(waiting.fullPath, true)]);
  }

  protected readonly send = action(async (files: readonly CoreFileEntry[]) => {
    try {
      // The site id is read when the button is tapped, not when the page is made, so the files go
      // to the site that is current at that time.
      const draft = await this.uploaderHelper.uploadFiles(files, this.sites.getCurrentSiteId());
      this.answer.set(`Sent to draft area ${draft}`);
    } catch (error) {
      // The dialog is not awaited, so send ends without waiting for it. The answer is written on
      // success alone and keeps its earlier text here.
      void this.domUtils.showErrorModal(error);
    }
  });

  /**
   * Puts the name into a fixed path below the site's address: 'logo.svg' ends in
   * /core_admin/logo/1/logo.svg. The same name is repeated in filename, so the row's text and its
   * address agree.
   */
  private makeSiteFile(filename: string): CoreDownloadableFile {
    const site = this.sites.getCurrentSite()?.getURL();
    return { fileurl: `${site}/pluginfile.php/1/core_admin/logo/1/${filename}`, filename, filepath: '/' };
  }
}
