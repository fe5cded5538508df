import { Component, DestroyRef, OnInit, inject, input } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreEventsProvider } from '@core/services/events.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import type { CoreCourseModuleRecord } from '../course.records';
import { CoreCourseModuleDelegate } from '../module-delegate.service';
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
export class CoreCourseUnsupportedModulePage implements OnInit {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly courseId = input.required<number>();

  private readonly delegate = inject(CoreCourseModuleDelegate);
  private readonly lang = inject(CoreLangProvider);
  private readonly page = inject(CorePage);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  constructor() {
    const siteId = inject(CoreSitesProvider).getCurrentSiteId();
    const joined = inject(CoreEventsProvider).on(CoreSiteHandlers.CHANGED, () => void this.makeRoom(), siteId);
    inject(DestroyRef).onDestroy(() => joined.off());
  }

  ngOnInit(): void {
    void this.makeRoom();
  }

  protected readonly expandDescription = action(() =>
    this.textUtils.expandText(this.lang.instant('core.description'), this.module().description ?? ''),
  );

  /** The site may have brought the type after the tap. Whoever has left the page by then stays where they are. */
  private async makeRoom(): Promise<void> {
    const [module, courseId, { stack }] = [this.module(), this.courseId(), this.page];
    await this.delegate.whenTypesLoaded([module]);
    if (this.delegate.isSupported(module) && stack.top() === this.page) {
      await this.delegate.displayDataFor(module, courseId, 0).action?.(undefined, stack, module, courseId);
      if (stack.top() !== this.page) {
        await stack.remove(this.page);
      }
    }
  }
}
