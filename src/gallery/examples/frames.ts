/*
 * Shows a web page, a package and an address without a file in three frames. ngOnInit sees to it
 * that the package's files are on the device before isReady lets its frame appear. A script in the
 * package calls write on the Diary object, which sends the entry to onMessage, and that adds it to
 * the list on this page.
 */
import { Component, OnInit, computed, inject, input, signal } from '@angular/core';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CorePackage, CorePackageObject } from '@core/packages/package.records';
import { CoreConfigConstants } from '@core/services/config-constants';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { FileStorage } from '@platform/files/file-storage';
import { toLocalAddress } from '@platform/files/local-address';

const FOLDER = 'gallery/package';
/**
 * The button calls parent.Diary, so the name of diaryObject below must stay the same as here.
 */
const PAGE = `<!doctype html>
<title>Rivers</title>
<link rel="stylesheet" href="style.css">
<h1>Rivers</h1>
<p>This page came with a style sheet and a script. <a href="https://example.org/">A link</a> opens beside the app.</p>
<button onclick="parent.Diary.write('I was here')">Write into the diary</button>`;

/** A page of the web, a package with an object for its scripts, and files that are not there. */
@Component({
  selector: 'page-frames-example',
  imports: [CoreIframeComponent, CorePageHeaderComponent, IonButton, IonContent],
  template: `
    <core-page-header>Frames</core-page-header>
    <ion-content class="ion-padding">
      <h2 class="core-heading">A page of the web</h2>
      <core-iframe [src]="webPage" [iframeHeight]="200" />
      <h2 class="core-heading">A package</h2>
      @if (isReady()) {
        <core-iframe id="package" [src]="page()" [package]="package()" [iframeHeight]="400" />
      }
      <ion-button (click)="isReady.set(false)">Close the package</ion-button>
      <p role="status">{{ diary().join(', ') }}</p>
      <h2 class="core-heading">A file that is missing</h2>
      <core-iframe [src]="missing" [iframeHeight]="200" />
    </ion-content>
  `,
})
export class FramesExample implements OnInit {
  /** Where the package lies on the site; without it, it lies on this device. */
  readonly siteFolder = input<string>();
  readonly start = input('index.html');

  private readonly files = inject(FileStorage);
  private readonly folder = toLocalAddress(FOLDER);

  /**
   * Takes the first configured site, so the list of sites must have at least one entry.
   */
  protected readonly webPage = inject(CoreConfigConstants).values.sites[0].url + '/policy';
  protected readonly missing = toLocalAddress('gallery/missing.html');
  protected readonly isReady = signal(false);
  protected readonly diary = signal<readonly string[]>([]);
  /**
   * Without a siteFolder and with the default start, this is the local folder followed by
   * '/index.html'. A siteFolder takes the place of the local folder, and start is added in the
   * same way.
   */
  protected readonly page = computed(() => `${this.siteFolder() ?? this.folder}/${this.start()}`);
  /**
   * diaryObject is declared further down. That is fine, because a computed runs when it is first
   * read and not when it is declared.
   */
  protected readonly package = computed(
    (): CorePackage => ({ folder: this.folder, siteFolder: this.siteFolder(), objects: [this.diaryObject] }),
  );

  private readonly diaryObject: CorePackageObject<{ first: string }> = {
    name: 'Diary',
    data: { first: 'Dear diary' },
    create: ({ first }, send) => {
      const entries = [first];
      return {
        read: () => entries.join(', '),
        write: (entry: string) => {
          entries.push(entry);
          send(entry);
        },
      };
    },
    onMessage: (entry) => {
      // A message can hold something other than text, so its type is checked before it joins a
      // list of strings. Other values are dropped.
      if (typeof entry === 'string') {
        this.diary.update((entries) => [...entries, entry]);
      }
    },
  };

  async ngOnInit(): Promise<void> {
    // Writes the files when no siteFolder is given and the folder is still empty. Files from an
    // earlier visit are kept, so a change to PAGE does not show on a device that already has them.
    if (!this.siteFolder() && !(await this.files.list(FOLDER)).length) {
      await this.files.write(`${FOLDER}/index.html`, PAGE);
      await this.files.write(`${FOLDER}/style.css`, 'body { font-family: sans-serif; } h1 { color: #1a5394; }');
    }
    // Comes after the awaited writes; set earlier, it would let the frame ask for index.html
    // before the file exists.
    this.isReady.set(true);
  }
}
