import { Component, inject, signal } from '@angular/core';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseContentIndexBase } from '@core/course/content/content-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreFormatTextDirective } from '@core/directives/format-text';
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
export class AddonModPageIndexComponent extends CoreCourseContentIndexBase {
  readonly component = AddonModPageProvider.COMPONENT;
  protected readonly activities = inject(AddonModPageProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_page.errorwhileloadingthepage';

  private readonly helper = inject(AddonModPageHelperProvider);

  protected readonly contents = signal('');

  protected fetchContent(): Promise<void> {
    return this.showText(async () => {
      const { contents = [], id } = await this.readFiles();
      // Without a record the page keeps the name that the course gave: its text is what matters.
      const [html] = await Promise.all([
        this.helper.getPageHtml(contents, id),
        this.readRecord().catch(() => undefined),
      ]);
      this.contents.set(html);
    });
  }
}
