import { Component } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';

/** Fills the detail pane of a split view while nothing is open there. */
@Component({
  selector: 'core-placeholder',
  imports: [CoreEmptyBoxComponent, CorePageHeaderComponent, CoreTranslatePipe, IonContent],
  template: `
    <core-page-header>&nbsp;</core-page-header>
    <ion-content><core-empty-box icon="arrow-dropleft" [message]="'core.emptysplit' | translate" /></ion-content>
  `,
})
export class CorePlaceholderPage {}
