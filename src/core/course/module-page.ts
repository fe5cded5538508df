import { Component, computed, input } from '@angular/core';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';
import type { CoreCourseResourceIndexBase } from './resource-index-base';

/**
 * The page around the main screen of an activity, with its title and the pull-to-refresh:
 *
 *     <core-course-module-page [title]="title()" [activity]="index">
 *       <addon-mod-page-index #index … />
 *     </core-course-module-page>
 */
@Component({
  selector: 'core-course-module-page',
  imports: [CoreFormatTextDirective, CorePageHeaderComponent, CoreRefresherComponent, IonContent],
  template: `
    <core-page-header><core-format-text singleLine="true" [text]="title()" /></core-page-header>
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
