import { Component } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';
import { IonButtons } from '@ionic/angular/ion-buttons';
import { IonHeader } from '@ionic/angular/ion-header';
import { IonTitle } from '@ionic/angular/ion-title';
import { IonToolbar } from '@ionic/angular/ion-toolbar';
import { CoreBackButtonComponent } from './back-button';

/**
 * The bar at the top of a page, with a way back when there is one. Its content is the title; what has the attribute
 * "end" stands at its end:
 *
 *     <core-page-header>
 *       {{ 'core.login.help' | translate }}
 *       <core-close-button end (click)="closeHelp()" />
 *     </core-page-header>
 */
@Component({
  selector: 'core-page-header',
  imports: [CoreBackButtonComponent, IonButtons, IonHeader, IonTitle, IonToolbar],
  template: `
    <ion-header>
      <ion-toolbar>
        <ion-buttons slot="start"><core-back-button /></ion-buttons>
        <ion-title><ng-content /></ion-title>
        <ion-buttons slot="end"><ng-content select="[end]" /></ion-buttons>
      </ion-toolbar>
    </ion-header>
  `,
  styles: ':host { display: contents; }',
})
export class CorePageHeaderComponent {}

/** Closes a modal; the page says how. */
@Component({
  selector: 'core-close-button',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton],
  template: `
    <ion-button fill="clear" [attr.aria-label]="'core.close' | translate">
      <core-icon slot="icon-only" name="close" />
    </ion-button>
  `,
})
export class CoreCloseButtonComponent {}
