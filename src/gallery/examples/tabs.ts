/*
 * Shows tabs in their different states: hidden, with an icon or a badge, removable, nested, alone,
 * and still loading. Each outer tab reports its selection to note(), and the first visible tab
 * prints the names gathered so far. The small content component inside the outer tabs tells
 * whether its tab is shown and how many such contents were made before it, which makes visible
 * when contents are created and whether they are kept.
 */
import { Component, inject, input, numberAttribute, signal } from '@angular/core';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonInput } from '@ionic/angular/ion-input';

@Component({
  selector: 'gallery-tab-content',
  template: '<p>I am {{ tab.shown() ? "shown" : "hidden" }}, and number {{ number }} to be made.</p>',
})
export class TabContentExample {
  /**
   * Shared by all instances and never reset, so the count goes on when the page is opened again.
   */
  private static made = 0;

  /**
   * Comes from the core-tab around this component; without one, creating the component fails.
   */
  protected readonly tab = inject(CoreTabComponent);
  /**
   * Fixed when the content is made, so the first one gets 1. If a tab shows a higher number on a
   * later visit, its content was made anew rather than kept.
   */
  protected readonly number = ++TabContentExample.made;
}

/**
 * The outer tabs wait for loaded, whereas the nested ones with the id "loading" have hideUntil
 * fixed to false and so stay in that state.
 */
@Component({
  selector: 'page-tabs-example',
  imports: [
    CorePageHeaderComponent,
    CoreTabComponent,
    CoreTabsComponent,
    IonButton,
    IonContent,
    IonInput,
    TabContentExample,
  ],
  template: `
    <core-page-header>Tabs</core-page-header>
    <core-tabs id="page" [hideUntil]="loaded()" [selectedIndex]="selectedIndex()">
      <core-tab title="Retired" [show]="false" (ionSelect)="note('Retired')">
        <ng-template>Nobody comes here.</ng-template>
      </core-tab>
      <core-tab title="Overview" icon="home" (ionSelect)="note('Overview')">
        <ng-template>
          <ion-content class="ion-padding">
            <p>Selected so far: {{ selections().join(', ') }}</p>
            <gallery-tab-content />
            <ion-input fill="outline" label="Kept while another tab shows" labelPlacement="floating" />
            <ion-button (click)="hasGrades.set(!hasGrades())">Give or take away the grades</ion-button>
            <h2 class="core-heading">Tabs that scroll with the page</h2>
            <core-tabs id="inner" parentScrollable="true">
              <core-tab title="Yours"
                ><ng-template><p>What you have written.</p></ng-template></core-tab
              >
              <core-tab title="Others"
                ><ng-template><p>What the others have written.</p></ng-template></core-tab
              >
            </core-tabs>
            <h2 class="core-heading">A single tab</h2>
            <core-tabs id="single" parentScrollable="true">
              <core-tab title="Alone"><ng-template>It needs no bar.</ng-template></core-tab>
            </core-tabs>
            <h2 class="core-heading">Still loading</h2>
            <core-tabs id="loading" parentScrollable="true" [hideUntil]="false">
              <core-tab title="Later"><ng-template>Later</ng-template></core-tab>
            </core-tabs>
          </ion-content>
        </ng-template>
      </core-tab>
      <core-tab title="Participants" badge="12" (ionSelect)="note('Participants')">
        <ng-template>
          <ion-content class="ion-padding">
            <gallery-tab-content />
            @for (row of rows; track row) {
              <p>Participant {{ row }}</p>
            }
          </ion-content>
        </ng-template>
      </core-tab>
      @if (hasGrades()) {
        <core-tab title="Grades" (ionSelect)="note('Grades')">
          <ng-template>
            <ion-content class="ion-padding"><gallery-tab-content /></ion-content>
          </ng-template>
        </core-tab>
      }
      <core-tab title="Competencies and learning plans" (ionSelect)="note('Competencies')">
        <ng-template>
          <ion-content class="ion-padding"><gallery-tab-content /></ion-content>
        </ng-template>
      </core-tab>
    </core-tabs>
  `,
})
export class TabsExample {
  /**
   * Lets the address choose the first tab: a query is text, so "2" is turned into 2.
   */
  readonly selectedIndex = input(0, { transform: numberAttribute });

  protected readonly loaded = signal(false);
  /**
   * Turning this off removes the tab "Grades" from the template altogether, unlike "Retired",
   * which stays there with show set to false.
   */
  protected readonly hasGrades = signal(true);
  protected readonly selections = signal<readonly string[]>([]);
  protected readonly rows = Array.from({ length: 30 }, (_, index) => index + 1);

  constructor() {
    // Stands in for data that takes a moment, so that the state before the tabs appear can be
    // seen.
    setTimeout(() => this.loaded.set(true), 300);
  }

  protected note(name: string): void {
    // A signal reports a change only if it gets another value, so this makes a new array instead
    // of pushing to the old one. Selecting a tab twice lists it twice.
    this.selections.update((names) => [...names, name]);
  }
}
