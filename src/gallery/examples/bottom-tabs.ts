import { Component, signal } from '@angular/core';
import { CoreIonTabComponent, CoreIonTabsComponent } from '@core/mainmenu/ion-tabs/ion-tabs';
import { IonButton } from '@ionic/angular/ion-button';

/** Tabs that come and go, each with its own pages. */
@Component({
  selector: 'page-bottom-tabs-example',
  imports: [CoreIonTabComponent, CoreIonTabsComponent, IonButton],
  template: `
    <div class="ion-text-center">
      <ion-button fill="clear" (click)="hasMessages.set(!hasMessages())">
        {{ hasMessages() ? 'Remove' : 'Add' }} messages
      </ion-button>
    </div>
    <core-ion-tabs [loaded]="true">
      <core-ion-tab root="submission" tabTitle="Work" tabIcon="create" />
      @if (hasMessages()) {
        <core-ion-tab root="split-view" tabTitle="Messages" tabIcon="chatbubbles" tabBadge="3" />
      }
      <core-ion-tab root="icons" tabTitle="More" tabIcon="more" />
    </core-ion-tabs>
  `,
})
export class BottomTabsExample {
  /**
   * Begins as true, so the page opens with three tabs and a button that says 'Remove messages';
   * one tap leaves two tabs.
   */
  protected readonly hasMessages = signal(true);
}
