import { Component, input, linkedSignal } from '@angular/core';
import { CoreCourseIndexPageBase } from '@core/course/module-page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonModWikiIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-wiki-index',
  imports: [AddonModWikiIndexComponent, CorePageHeaderComponent],
  template: `
    <core-page-header>{{ title() }}</core-page-header>
    <addon-mod-wiki-index
      [module]="module()"
      [courseId]="courseId()"
      [action]="action()"
      [pageId]="pageId()"
      [pageTitle]="pageTitle()"
      [groupId]="groupId()"
      [userId]="userId()"
      (dataRetrieved)="updateData($event)"
    />
  `,
})
export class AddonModWikiIndexPage extends CoreCourseIndexPageBase {
  readonly action = input<'page' | 'map'>('page');
  /** Without one, and without a title, the wiki begins with its first page. */
  readonly pageId = input<number>();
  /** Names a page that may lie on the device only. */
  readonly pageTitle = input('');
  /** The subwiki; without them that which the user has read last. */
  readonly groupId = input<number>();
  readonly userId = input<number>();

  protected override readonly title = linkedSignal(() => this.pageTitle() || this.module().name);
}
