import { Component, computed, inject, input, signal } from '@angular/core';
import type { SiteFile } from '@contract/common';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreLoadMoreComponent } from '@core/components/load-more';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseContentIndexBase } from '@core/course/content/content-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { AddonModFolderProvider } from '../folder.service';
import { type AddonModFolderSubfolder, listFolder } from '../folder-tree';

/** Rows that are drawn at a time: each looks for its file on the device. */
const PORTION = 100;

/** One level of a folder. Each level below it opens on a page of its own. */
@Component({
  selector: 'addon-mod-folder-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreEmptyBoxComponent,
    CoreFileComponent,
    CoreLoadingComponent,
    CoreLoadMoreComponent,
    CoreTranslatePipe,
  ],
  templateUrl: './index.html',
})
export class AddonModFolderIndexComponent extends CoreCourseContentIndexBase {
  /** Of the level inside the activity; missing for the top one. */
  readonly path = input<string>();

  readonly component = AddonModFolderProvider.COMPONENT;
  protected readonly activities = inject(AddonModFolderProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_folder.errorwhilegettingfolder';

  private readonly navCtrl = inject(CoreNavController);
  private readonly files = signal<readonly SiteFile[]>([]);
  protected readonly contents = computed(() => listFolder(this.files(), this.path() ?? '/'));

  protected readonly shown = signal(PORTION);
  protected readonly showMore = action(() => this.shown.update((rows) => rows + PORTION));

  /** The page below has the module of the whole folder, on which its menu acts, with a name of its own. */
  protected readonly openFolder = action(({ name, filepath }: AddonModFolderSubfolder) =>
    this.navCtrl.push('AddonModFolderIndexPage', {
      module: { ...this.module(), name },
      courseId: this.courseId(),
      path: filepath,
    }),
  );

  protected async fetchContent(): Promise<void> {
    const [{ contents = [] }] = await Promise.all([this.readFiles(), this.readRecord()]);
    this.files.set(contents);
  }
}
