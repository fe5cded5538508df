import { Component, inject } from '@angular/core';
import type { ContentPackage } from '@contract/content-package';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CoreLoadFailureComponent } from '@core/components/load-failure';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavigationBarComponent } from '@core/components/navigation-bar/navigation-bar';
import { type CoreFramedPage, CoreModulePackages } from '@core/course/content/module-packages.service';
import { CoreCoursePartsIndexBase } from '@core/course/content/parts-index-base';
import type { CoreTocEntry } from '@core/course/content/toc';
import { CoreCourseTocButtonComponent } from '@core/course/content/toc-button';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModImscpProvider } from '../imscp.service';

/** A package of pages that other programs made, one page at a time. */
@Component({
  selector: 'addon-mod-imscp-index',
  imports: [
    CoreCourseModuleMenuComponent,
    CoreCourseTocButtonComponent,
    CoreEmptyBoxComponent,
    CoreIframeComponent,
    CoreLoadFailureComponent,
    CoreLoadingComponent,
    CoreNavigationBarComponent,
    CoreTranslatePipe,
  ],
  templateUrl: './index.html',
  styleUrl: './index.scss',
})
export class AddonModImscpIndexComponent extends CoreCoursePartsIndexBase<ContentPackage, CoreFramedPage> {
  readonly component = AddonModImscpProvider.COMPONENT;
  protected readonly activities = inject(AddonModImscpProvider);

  private readonly packages = inject(CoreModulePackages);
  /** With its files. */
  private current?: CoreCourseModuleRecord;

  protected async fetchContent(): Promise<void> {
    const [module, record] = await Promise.all([this.readFiles(), this.readRecord()]);
    this.current = module;
    const items = 'items' in record ? record.items : [];
    await this.showParts(nameParts(items));
    this.downloadBehind();
  }

  /** The id is the page's address: inside the package, or elsewhere on the web. */
  protected async readPart(id: string): Promise<CoreFramedPage> {
    return URL.canParse(id) ? { src: new URL(id).href, package: {} } : this.packages.findPage(this.current!, id);
  }
}

/** A package may name a page more than once. Each time has an id of its own then: blanks before an address mean nothing. */
function nameParts(items: ContentPackage['items']): CoreTocEntry[] {
  const ids = new Set<string | undefined>();
  return items.map(({ href, title, level }) => {
    let id = href || undefined;
    while (id !== undefined && ids.has(id)) {
      id = ` ${id}`;
    }
    ids.add(id);
    return { id, title, level };
  });
}
