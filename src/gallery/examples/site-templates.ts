/*
 * Renders a template and a script given as strings, as a site would send them, with a list of
 * books as their data. Below it stands a template that uses an unknown pipe, followed by a
 * paragraph that shows whether the rest of the page survives.
 */
import { Component, input } from '@angular/core';
import { CoreCompileHtmlComponent } from '@core/components/compile-html/compile-html';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonContent } from '@ionic/angular/ion-content';

/**
 * The names in this string are tied to no type: books comes from data, title and add from SCRIPT,
 * so a renaming has to reach all three.
 */
const TEMPLATE = `
<ion-list>
  <ion-item *ngFor="let book of books">
    <core-icon slot="start" name="book" />
    <ion-label><h2 class="core-heading">{{ book.title }}</h2><p>{{ book.bytes | coreBytesToSize }}</p></ion-label>
    <ion-badge slot="end" *ngIf="book.read">read</ion-badge>
  </ion-item>
</ion-list>
<ion-input fill="outline" label="Title" [(ngModel)]="title" />
<ion-button (click)="add()" [disabled]="!title">Add {{ title }}</ion-button>
<core-navbar-buttons><ion-button (click)="books.reverse()">Turn {{ books.length }} around</ion-button></core-navbar-buttons>`;

/**
 * A book added here has no read property, so it gets no badge. Clearing the title disables the
 * button again.
 */
const SCRIPT = `
this.title = '';
this.add = async () => {
  await new Promise((resolve) => setTimeout(resolve, 100));
  this.books.push({ title: this.title, bytes: 2048 });
  this.title = '';
};`;

/** /gallery/site-templates?text=TEMPLATE&javascript=SCRIPT shows another one. */
@Component({
  selector: 'page-site-templates-example',
  imports: [CoreCompileHtmlComponent, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>Templates of a site</core-page-header>
    <ion-content class="ion-padding">
      <core-compile-html [text]="text()" [javascript]="javascript()" [jsData]="data" />
      <h2 class="core-heading">With a fault</h2>
      <core-compile-html text="<ion-list>{{ '{{ books | unknown }}' }}</ion-list>" />
      <p>The page goes on.</p>
    </ion-content>
  `,
})
export class SiteTemplatesExample {
  readonly text = input(TEMPLATE);
  readonly javascript = input(SCRIPT);
  /**
   * The script's push and the template's reverse() change the array of books in place.
   */
  protected readonly data = {
    books: [
      { title: 'Emma', bytes: 1_048_576, read: true },
      { title: 'Ulysses', bytes: 512 },
    ],
  };
}
