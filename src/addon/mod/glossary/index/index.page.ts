import { Component } from '@angular/core';
import { CoreCourseIndexPageBase } from '@core/course/module-page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { AddonModGlossaryIndexComponent } from './index';

@Component({
  selector: 'page-addon-mod-glossary-index',
  imports: [AddonModGlossaryIndexComponent, CorePageHeaderComponent],
  template: `
    <core-page-header>{{ title() }}</core-page-header>
    <addon-mod-glossary-index [module]="module()" [courseId]="courseId()" (dataRetrieved)="updateData($event)" />
  `,
})
export class AddonModGlossaryIndexPage extends CoreCourseIndexPageBase {}
