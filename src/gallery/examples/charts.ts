/*
 * Draws the same votes as a pie and as bars, with a third chart that gets empty lists. The first
 * two read one signal, so a tap on the button changes both together.
 */
import { Component, signal } from '@angular/core';
import { CoreChartDirective } from '@core/components/chart/chart';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

@Component({
  selector: 'page-charts-example',
  imports: [CoreChartDirective, CorePageHeaderComponent, IonButton, IonContent],
  template: `
    <core-page-header>Charts</core-page-header>
    <ion-content class="ion-padding">
      <ion-button (click)="votes.set([5, 3, 9])">One more vote</ion-button>
      <canvas core-chart type="pie" height="300" [data]="votes()" [labels]="books"></canvas>
      <canvas core-chart type="bar" height="300" [data]="votes()" [labels]="books"></canvas>
      <canvas core-chart type="pie" height="100" [data]="[]" [labels]="[]"></canvas>
    </ion-content>
  `,
})
export class ChartsExample {
  /**
   * Labels belong to votes by position: the third book has 8 votes at first and 9 after the tap.
   * Both lists must keep the same length and order.
   */
  protected readonly books = ['The salt road', 'A winter in the lighthouse', 'Nine and a half maps'];
  /**
   * The button sets a whole new array. Changing a number inside the old one would keep the same
   * reference, and the signal would not tell the charts.
   */
  protected readonly votes = signal([5, 3, 8]);
}
