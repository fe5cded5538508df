/*
 * Shows a button for each page of the gallery feature except itself, and a click pushes that page.
 * When it starts, it also opens the page that the address names, and only then reports that the
 * first page is shown.
 */
import { Component, OnInit, inject } from '@angular/core';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import type { CorePageName } from '@core/navigation/pages';
import { CoreInitDelegate } from '@core/services/init-delegate.service';
import { IonContent } from '@ionic/angular/ion-content';
import { galleryFeature } from './gallery.feature';

/** Lists the examples. Who signed in before has the site at hand here. */
@Component({
  selector: 'page-gallery',
  imports: [CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Gallery</core-page-header>
    <ion-content>
      <div class="core-column">
        <div class="core-group">
          @for (name of names; track name) {
            <button type="button" class="core-row" (click)="nav.push(name)">{{ name }}</button>
          }
        </div>
      </div>
    </ion-content>
  `,
})
export class GalleryPage implements OnInit {
  protected readonly names = Object.keys(galleryFeature.pages).filter(
    (name) => name !== 'GalleryPage',
  ) as CorePageName[];
  protected readonly nav = inject(CoreNavController);
  private readonly init = inject(CoreInitDelegate);

  async ngOnInit(): Promise<void> {
    await this.init.ready();
    // From "/gallery/SomePage?size=2" this takes "SomePage", which is pushed with { size: '2' };
    // "/gallery" has no third part, so the list stays.
    const name = location.pathname.split('/')[2] as CorePageName;
    if (name) {
      await this.nav.push(name, Object.fromEntries(new URLSearchParams(location.search)), { animated: false });
    }
    // Waits for the push above, so that the list is not reported in place of the page from the
    // address.
    this.init.firstPageShown();
  }
}
