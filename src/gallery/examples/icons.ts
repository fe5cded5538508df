/*
 * Lists each icon that the ionicons module exports, beside the name by which core-icon is asked
 * for it.
 */
import { Component } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';
import * as ionicons from '@core/components/icon-sets/ionicons';

@Component({
  selector: 'page-icons-example',
  imports: [CoreIconComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Icons</core-page-header>
    <ion-content class="ion-padding">
      @for (name of names; track name) {
        <span><core-icon [name]="name" /> {{ name }}</span>
      }
    </ion-content>
  `,
  styles: 'span { display: inline-block; width: 168px; padding: 8px 0; }',
})
export class IconsExample {
  /**
   * Exports are in camel case, icon names have hyphens: bookOutline turns into book-Outline, then
   * into book-outline.
   */
  protected readonly names = Object.keys(ionicons).map((name) => name.replace(/[A-Z]/g, '-$&').toLowerCase());
}
