import { Component, inject, input } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { IonContent } from '@ionic/angular/ion-content';
import type { CoreCourseModuleRecord } from '../course.records';
import { CoreCourseUnsupportedModuleComponent } from './unsupported-module';

/** Stands in place of the page of an activity that the app cannot show. */
@Component({
  selector: 'page-core-course-unsupported-module',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreCourseUnsupportedModuleComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  template: `
    <core-page-header>
      {{ module().name }}
      <core-context-menu end>
        @if (module().url; as url) {
          <core-context-menu-item
            iconAction="open"
            [priority]="900"
            [content]="'core.openinbrowser' | translate"
            [href]="url"
          />
        }
        @if (module().description) {
          <core-context-menu-item
            iconAction="arrow-forward"
            [priority]="800"
            [content]="'core.moduleintro' | translate"
            (action)="expandDescription()"
          />
        }
      </core-context-menu>
    </core-page-header>
    <ion-content>
      <core-course-unsupported-module [module]="module()" />
    </ion-content>
  `,
})
export class CoreCourseUnsupportedModulePage {
  readonly module = input.required<CoreCourseModuleRecord>();

  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  protected readonly expandDescription = action(() =>
    this.textUtils.expandText(this.lang.instant('core.description'), this.module().description ?? ''),
  );
}
