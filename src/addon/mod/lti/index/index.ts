/*
 * Shows the description of an external tool with a button that starts it. Reading and starting are
 * separate paths: `fetchContent` gets the tool's record for display, while `launch` hands the
 * module to the provider, which fetches the launch data at that moment. The menu receives this
 * whole component as its activity.
 */
import { Component, computed, inject } from '@angular/core';
import type { ExternalTool } from '@contract/external-tool';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseContentIndexBase } from '@core/course/content/content-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModLtiProvider } from '../lti.service';

/** Says what an external tool is for, and starts it. */
@Component({
  selector: 'addon-mod-lti-index',
  imports: [
    CoreCourseModuleDescriptionComponent,
    CoreCourseModuleMenuComponent,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreTranslatePipe,
    IonButton,
  ],
  template: `
    <core-course-module-menu [activity]="this" />
    <core-loading class="core-loading-center" [hideUntil]="loaded()" [reading]="reading">
      <div class="core-column-reading">
        <core-course-module-description
          [description]="description()"
          [component]="component"
          [componentId]="componentId()"
        />
        <ion-button expand="block" [disabled]="launch.running()" (click)="launch()">
          <core-icon slot="start" name="link" />
          {{ 'addon.mod_lti.launchactivity' | translate }}
        </ion-button>
      </div>
    </core-loading>
  `,
})
export class AddonModLtiIndexComponent extends CoreCourseContentIndexBase<ExternalTool> {
  readonly component = AddonModLtiProvider.COMPONENT;
  protected readonly activities = inject(AddonModLtiProvider);
  protected override readonly fetchContentDefaultError = 'addon.mod_lti.errorgetlti';

  /**
   * Needs both: a first load that is through, and a connection. Offline it is false, even when
   * content is already showing.
   */
  override readonly canRefresh = computed(() => this.loaded() && this.app.isOnline());
  /**
   * The template disables the button while `launch.running()` is true, which keeps a second tap
   * from starting the tool again. `open` shows its own errors, so none are handled here.
   */
  protected readonly launch = action(() => this.activities.open(this.module(), this.courseId()));

  /**
   * Only the record is read. Launch data would be of no use this early, since a tool accepts it
   * once and for a limited time.
   */
  protected async fetchContent(): Promise<void> {
    await this.readRecord();
  }

  /** The view counts once the tool is started. */
  protected override contentShown(): void {}
}
