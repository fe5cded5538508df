/*
 * Shows what one function of a plug-in answers, below a header with the translated title. The
 * parameters of the page arrive as inputs and go on unchanged to the content component, which does
 * the reading. The page adds pulling to refresh, which reaches that component through the template
 * reference `content` and stays disabled until it has loaded.
 */
import { Component, computed, inject, input } from '@angular/core';
import type { SitePluginContent } from '@contract/plugins';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreSitePluginsPluginContentComponent } from './plugin-content';

/** A screen of a plug-in, for the entries that it adds to lists of the app. */
@Component({
  selector: 'page-core-site-plugins-plugin',
  imports: [CorePageHeaderComponent, CoreRefresherComponent, CoreSitePluginsPluginContentComponent, IonContent],
  template: `
    <core-page-header>{{ shownTitle() }}</core-page-header>
    <ion-content>
      <core-refresher [disabled]="!content.dataLoaded()" (pulled)="refresh(content, $event)" />
      <core-site-plugins-plugin-content
        #content
        [component]="component()"
        [method]="method()"
        [args]="args()"
        [initResult]="initResult()"
      />
    </ion-content>
  `,
})
export class CoreSitePluginsPluginPage {
  /** Translation key. */
  readonly title = input.required<string>();
  readonly component = input.required<string>();
  /**
   * Without one nothing is read, and the page stays empty below its header.
   */
  readonly method = input<string>();
  /**
   * If `cmid` is among them, a refresh passes it on as the module whose content is to be dropped.
   */
  readonly args = input<Readonly<Record<string, unknown>>>({});
  readonly initResult = input<Pick<SitePluginContent, 'data'>>();

  private readonly lang = inject(CoreLangProvider);

  /** After a reload the texts of the plug-in are not there yet. */
  protected readonly shownTitle = computed(() => {
    // A key without a text comes back as it is. The header then stays blank instead of showing,
    // for example, 'plugin.lunch.today'.
    const title = this.lang.instant(this.title());
    return title === this.title() ? '' : title;
  });

  protected async refresh(content: CoreSitePluginsPluginContentComponent, refresher: CoreRefresher): Promise<void> {
    // `false` leaves the old content in view meanwhile. The refresher is told only afterwards, so
    // that it does not close before the new answer is there.
    await content.refreshContent(false);
    refresher.complete();
  }
}
