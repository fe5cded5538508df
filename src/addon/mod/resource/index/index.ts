import { Component, inject, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseContentIndexBase } from '@core/course/content/content-index-base';
import type { CoreFramedPage } from '@core/course/content/module-packages.service';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreError } from '@core/services/error';
import type { Resource } from '@contract/resource';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModResourceHelperProvider } from '../resource-helper.service';
import { AddonModResourceProvider } from '../resource.service';

/** One file: a page of the web in a frame, a picture, sound or video in the page, and anything else in another app. */
@Component({
  selector: 'addon-mod-resource-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreIframeComponent,
    CoreLoadingComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModResourceIndexComponent extends CoreCourseContentIndexBase<Resource> {
  readonly component = AddonModResourceProvider.COMPONENT;
  readonly mode = signal<'iframe' | 'embedded' | 'external' | undefined>(undefined);

  protected readonly activities = inject(AddonModResourceProvider);
  private readonly helper = inject(AddonModResourceHelperProvider);

  /** A new record loads the frame anew, also at the same address. */
  protected readonly page = signal<CoreFramedPage | undefined>(undefined);
  /** HTML. */
  protected readonly contentText = signal('');
  private current?: CoreCourseModuleRecord;

  protected readonly open = action(() => this.helper.openModuleFile(this.current!, this.courseId()));

  protected async fetchContent(): Promise<void> {
    const module = await this.readFiles();
    if (!module.contents?.length) {
      throw new CoreError('local', '', 'notfound');
    }
    this.current = module;
    const record = await this.readRecord().catch(() => undefined);
    const display = record && 'display' in record ? record.display : undefined;
    if (this.helper.isDisplayedInIframe(module)) {
      await this.showDownloaded(async () => {
        this.page.set(await this.helper.getIframeSrc(module));
        this.mode.set('iframe');
      });
    } else if (this.helper.isDisplayedEmbedded(module, display)) {
      this.contentText.set(await this.helper.getEmbeddedHtml(module, this.courseId()));
      this.mode.set('embedded');
    } else {
      this.mode.set('external');
    }
  }
}
