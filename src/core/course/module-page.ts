import { Component, Directive, computed, input, linkedSignal } from '@angular/core';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';
import type { CoreCourseModuleRecord } from './course.records';
import type { CoreCourseResourceIndexBase } from './resource-index-base';

/**
 * The base of the pages that the rows of activities open. Such a page holds the main screen of its activity:
 *
 *     <core-course-module-page [title]="title()" [activity]="index">
 *       <addon-mod-page-index #index … (dataRetrieved)="updateData($event)" />
 *     </core-course-module-page>
 */
@Directive()
export abstract class CoreCourseIndexPageBase {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();

  protected readonly title = linkedSignal(() => this.module().name);

  /** The activity may have got another name since the course was read. */
  protected updateData({ name }: { readonly name: string }): void {
    this.title.set(name || this.title());
  }
}

/** The title and the pull-to-refresh around the main screen of an activity. */
@Component({
  selector: 'core-course-module-page',
  imports: [CorePageHeaderComponent, CoreRefresherComponent, IonContent],
  template: `
    <core-page-header>{{ title() }}</core-page-header>
    <ion-content>
      <core-refresher [disabled]="!canRefresh()" (pulled)="activity().doRefresh($event)" />
      <ng-content />
    </ion-content>
  `,
  styles: ':host { display: contents; }',
})
export class CoreCourseModulePageComponent {
  readonly title = input('');
  readonly activity = input.required<CoreCourseResourceIndexBase>();
  /** False while the content must not be pulled, for instance a frame. */
  readonly refreshable = input(true);

  protected readonly canRefresh = computed(() => this.refreshable() && this.activity().loaded());
}
