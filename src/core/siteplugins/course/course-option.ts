import { Component, computed, input } from '@angular/core';
import { CoreRefresherComponent } from '@core/components/refresher';
import type { CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreSitePluginsPluginContentComponent } from '../plugin-content';
import type { CoreSitePluginHandlerEntry } from '../siteplugins.records';

/** A tab of the course page that a plug-in fills. */
@Component({
  selector: 'core-siteplugins-course-option',
  imports: [CoreRefresherComponent, CoreSitePluginsPluginContentComponent, IonContent],
  template: `
    <ion-content>
      <core-refresher [disabled]="!content.dataLoaded()" (pulled)="refreshData(content, $event)" />
      <core-site-plugins-plugin-content
        #content
        [component]="handler().plugin.component"
        [method]="handler().handlerSchema.method"
        [args]="args()"
        [initResult]="handler().initResult"
      />
    </ion-content>
  `,
})
export class CoreSitePluginsCourseOptionComponent {
  readonly handler = input.required<CoreSitePluginHandlerEntry>();
  readonly courseId = input.required<number>();

  protected readonly args = computed(() => ({ courseid: this.courseId() }));

  protected async refreshData(content: CoreSitePluginsPluginContentComponent, refresher: CoreRefresher): Promise<void> {
    await content.refreshContent(false);
    refresher.complete();
  }
}
