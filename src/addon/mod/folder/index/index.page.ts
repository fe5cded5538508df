/*
 * Shows one level of a folder inside the common page of a course module. The same page serves the
 * top level and those below it, told apart by `path`.
 */
import { Component, input } from '@angular/core';
import { CoreCourseIndexPageBase, CoreCourseModulePageComponent } from '@core/course/module-page';
import { AddonModFolderIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-folder-index',
  imports: [AddonModFolderIndexComponent, CoreCourseModulePageComponent],
  template: `
    <core-course-module-page [title]="title()" [activity]="index">
      <addon-mod-folder-index
        #index
        [module]="module()"
        [courseId]="courseId()"
        [path]="path()"
        (dataRetrieved)="updateData($event)"
      />
    </core-course-module-page>
  `,
})
export class AddonModFolderIndexPage extends CoreCourseIndexPageBase {
  /** Of a level below the top one. Its `module` has the name of that level. */
  readonly path = input<string>();

  /**
   * The record has the name of the whole folder. Below the top level it is ignored, as it would
   * replace the level's own name in the title.
   */
  protected override updateData(record: { readonly name: string }): void {
    if (!this.path()) {
      super.updateData(record);
    }
  }
}
