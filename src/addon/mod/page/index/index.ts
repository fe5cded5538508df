import { Component, inject, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreCourseModulePrefetchDelegate } from '@core/course/prefetch-delegate.service';
import { CoreCourseResourceIndexBase } from '@core/course/resource-index-base';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreAppProvider } from '@core/services/app.service';
import { AddonModPageHelperProvider } from '../page-helper.service';
import { AddonModPageProvider } from '../page.service';

/** The text of a page, which is kept on the device each time that it opens. */
@Component({
  selector: 'addon-mod-page-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreFormatTextDirective,
    CoreLoadingComponent,
  ],
  template: `
    <core-course-module-menu [activity]="this" />
    <core-loading class="core-loading-center" placeholder="text" [hideUntil]="loaded()" [reading]="reading">
      <div class="core-column-reading" tabindex="0">
        <core-course-module-description
          [description]="description()"
          [component]="component"
          [componentId]="componentId()"
        />
        <core-format-text
          class="core-reading"
          [text]="contents()"
          [component]="component"
          [componentId]="componentId()"
        />
      </div>
    </core-loading>
  `,
})
export class AddonModPageIndexComponent extends CoreCourseResourceIndexBase {
  readonly component = AddonModPageProvider.COMPONENT;
  protected override readonly fetchContentDefaultError = 'addon.mod_page.errorwhileloadingthepage';

  private readonly app = inject(CoreAppProvider);
  private readonly helper = inject(AddonModPageHelperProvider);
  private readonly pages = inject(AddonModPageProvider);
  private readonly downloads = inject(CoreCourseModulePrefetchDelegate);

  protected readonly contents = signal('');

  protected async fetchContent(refresh: boolean): Promise<void> {
    // The row that opened the page keeps its record, whose list of files would be an old one the next time.
    const module = { ...this.module() };
    const isDownloaded = await this.downloads.download(module, this.courseId()).then(
      () => true,
      () => false,
    );
    // A refresh may bring files that the page did not have before.
    await this.courseProvider.loadModuleContents(module, this.courseId(), refresh);
    const [html] = await Promise.all([this.helper.getPageHtml(module.contents ?? [], module.id), this.readRecord()]);
    this.contents.set(html);
    if (!isDownloaded && this.app.isOnline() && !this.isDestroyed()) {
      void this.domUtils.showErrorModal('core.errordownloadingsomefiles', true);
    }
  }

  protected invalidateContent(): Promise<void> {
    return this.pages.invalidateContent(this.module().id, this.courseId());
  }

  protected override logView(): Promise<void> {
    return this.pages.logView(this.module().instance);
  }

  /** Without it the page keeps the name that the course gave. */
  private async readRecord(): Promise<void> {
    const { id } = this.module();
    try {
      const record = this.pages.isGetPageWSAvailable()
        ? await this.pages.getPageData(this.courseId(), id)
        : await this.courseProvider.getModule(id, this.courseId());
      if (!this.isDestroyed()) {
        this.description.set('intro' in record ? record.intro : (record.description ?? ''));
        this.dataRetrieved.emit(record);
      }
    } catch {
      // The text of the page is what matters.
    }
  }
}
