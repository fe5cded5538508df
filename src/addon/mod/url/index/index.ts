import { Component, inject, signal } from '@angular/core';
import type { UrlActivity } from '@contract/url';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreCourseContentIndexBase } from '@core/course/content/content-index-base';
import { CoreCourseModuleDescriptionComponent } from '@core/course/module/module-description';
import { CoreCourseModuleMenuComponent } from '@core/course/module/module-menu';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreError } from '@core/services/error';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModUrlProvider } from '../url.service';

/** Shows where a link leads, and opens it beside the app. */
@Component({
  selector: 'addon-mod-url-index',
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
        @if (url(); as address) {
          <div class="core-card core-row-text">
            <h2>{{ 'addon.mod_url.pointingtourl' | translate }}</h2>
            {{ address }}
          </div>
          <ion-button expand="block" [disabled]="go.running()" (click)="go()">
            <core-icon slot="start" name="link" />
            {{ 'addon.mod_url.accessurl' | translate }}
          </ion-button>
        }
      </div>
    </core-loading>
  `,
})
export class AddonModUrlIndexComponent extends CoreCourseContentIndexBase<UrlActivity> {
  readonly component = AddonModUrlProvider.COMPONENT;
  protected readonly activities = inject(AddonModUrlProvider);

  protected readonly url = signal<string | undefined>(undefined);
  protected readonly go = action(() => this.activities.open(this.url()!, this.module(), this.courseId()));

  protected async fetchContent(): Promise<void> {
    const record = await this.readRecord().catch(() => this.readModule());
    if ('externalurl' in record) {
      this.url.set(record.externalurl);
    } else if (record.contents?.length) {
      this.url.set(record.contents[0].fileurl);
    } else {
      throw new CoreError('local', '', 'notfound');
    }
  }

  /** The view counts once the address is opened. */
  protected override contentShown(): void {}
}
