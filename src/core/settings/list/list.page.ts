import { AfterViewInit, Component, computed, inject, input, signal, viewChild } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CorePageRegistry } from '@core/navigation/page-registry';
import type { CorePageName } from '@core/navigation/pages';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreSettingsDelegate } from '../settings-delegate.service';
import type { CoreSettingsDisplayData } from '../settings.records';

type Row = Omit<CoreSettingsDisplayData, 'class'> & Partial<Pick<CoreSettingsDisplayData, 'class'>>;

const FIRST: readonly Row[] = [
  { icon: 'construct', title: 'core.settings.general', page: 'CoreSettingsGeneralPage' },
  { icon: 'stats', title: 'core.settings.spaceusage', page: 'CoreSettingsSpaceUsagePage' },
  { icon: 'sync', title: 'core.settings.synchronization', page: 'CoreSettingsSynchronizationPage' },
  {
    icon: 'folder',
    title: 'core.sharedfiles.sharedfiles',
    page: 'CoreSharedFilesListPage',
    params: { manage: true },
  },
];
const ABOUT: Row = { icon: 'contacts', title: 'core.settings.about', page: 'CoreSettingsAboutPage' };

/** The pages of settings: those of the app, and what features add. */
@Component({
  selector: 'page-core-settings-list',
  imports: [
    CoreIconComponent,
    CorePageHeaderComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './list.page.html',
})
export class CoreSettingsListPage implements AfterViewInit {
  /** Navigation name of the page to open at once. */
  readonly page = input<CorePageName>();

  private readonly delegate = inject(CoreSettingsDelegate);
  private readonly pages = inject(CorePageRegistry);
  private readonly split = viewChild.required(CoreSplitViewComponent);

  private readonly handlers = signal<readonly Row[]>([]);
  protected readonly rows = computed(() =>
    [...FIRST, ...this.handlers(), ABOUT].filter(({ page }) => this.pages.has(page)),
  );

  constructor() {
    void this.loadHandlers();
  }

  ngAfterViewInit(): void {
    const page = this.page();
    if (page) {
      void this.split().push(page);
    }
  }

  private async loadHandlers(): Promise<void> {
    await this.delegate.whenLoaded();
    const handlers = this.delegate.getHandlers();
    this.handlers.set(handlers.map((row) => ({ ...row, class: `core-settings-handler ${row.class}` })));
  }
}
