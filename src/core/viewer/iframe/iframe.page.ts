/*
 * Shows the given address in a `core-iframe` below a header with the title. The template reads
 * both from signal inputs, which are empty strings until somebody sets them.
 */
import { Component, input } from '@angular/core';
import { CoreIframeComponent } from '@core/components/iframe/iframe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';

/** Shows one address on a page of its own. */
@Component({
  selector: 'page-core-viewer-iframe',
  imports: [CoreIframeComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>{{ title() }}</core-page-header>
    <ion-content><core-iframe [src]="url()" /></ion-content>
  `,
})
export class CoreViewerIframePage {
  readonly title = input('');
  readonly url = input('');
}
