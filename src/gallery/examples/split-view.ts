/*
 * Holds two pages that work together: a list of learners in a split view, and the submission that
 * a row opens with the learner's name as its parameter. The list is derived from a count and a
 * sort flag. The submission compares the typed feedback with the saved one; that one comparison
 * decides whether Save is enabled and whether leaving needs a question. Its context menu plays
 * through a slow refresh that brings up a further item.
 */
import { Component, computed, inject, input, numberAttribute, signal } from '@angular/core';
import { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CoreContextMenuDone, CoreContextMenuItemComponent } from '@core/components/context-menu/context-menu-item';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreNavBarButtonsComponent } from '@core/components/navbar-buttons';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonTextarea } from '@ionic/angular/ion-textarea';

/**
 * The template tracks rows by name, so no name may occur twice.
 */
const LEARNERS = ['Lena Hoffmann', 'Tomás Rivera', 'Amina Diallo', 'Oskar Nyberg', 'Mei Tanaka', 'Jonas Weber'];

/** A list with a page for each row; the query "count" says how many rows there are. */
@Component({
  selector: 'page-split-view-example',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreEmptyBoxComponent,
    CorePageHeaderComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
  ],
  template: `
    <core-page-header>
      Submissions
      <core-context-menu end>
        <core-context-menu-item content="Sort by name" [priority]="200" (action)="sort()" />
      </core-context-menu>
    </core-page-header>
    <core-split-view [opensFirst]="true">
      <ion-content>
        <ion-list>
          @for (name of names(); track name) {
            <ion-item button core-split-row="submission" [params]="{ name }">
              <ion-label>{{ name }}</ion-label>
            </ion-item>
          } @empty {
            <core-empty-box icon="person" message="Nobody has handed in anything yet" />
          }
        </ion-list>
      </ion-content>
    </core-split-view>
  `,
})
export class SplitViewExample {
  /**
   * A query arrives as text, so "3" has to become 3. With 0, or with text that is no number, the
   * list is empty and the empty box shows; above 6, all six names show.
   */
  readonly count = input(LEARNERS.length, { transform: numberAttribute });

  /**
   * Nothing sets this back, so the list stays sorted as long as the page lives.
   */
  private readonly isSorted = signal(false);
  protected readonly names = computed(() => {
    // slice makes a copy, which sort() may then reorder in place without touching LEARNERS. With a
    // count of 3, sorting gives Amina, Lena, Tomás.
    const names = LEARNERS.slice(0, this.count());
    return this.isSorted() ? names.sort() : names;
  });

  protected sort(): void {
    this.isSorted.set(true);
  }
}

/** Asks before it loses what was typed. */
@Component({
  selector: 'page-submission-example',
  imports: [
    CoreContextMenuComponent,
    CoreContextMenuItemComponent,
    CoreNavBarButtonsComponent,
    CorePageHeaderComponent,
    IonButton,
    IonContent,
    IonTextarea,
  ],
  template: `
    <core-page-header>
      {{ name() }}
      <ion-button end fill="clear" [disabled]="feedback() === saved()" (click)="save()">Save</ion-button>
    </core-page-header>
    <core-navbar-buttons end>
      <core-context-menu>
        <core-context-menu-item
          content="Refresh"
          [priority]="700"
          [iconAction]="isBusy() ? 'spinner' : 'refresh'"
          [closeOnClick]="false"
          (action)="refresh($event)"
        />
        <core-context-menu-item
          content="Files"
          iconDescription="cube"
          [priority]="100"
          [badge]="files()"
          [hidden]="!files()"
        />
        <core-context-menu-item
          content="Open in browser"
          iconAction="open"
          [priority]="900"
          href="https://example.org/submission"
        />
      </core-context-menu>
    </core-navbar-buttons>
    <ion-content class="ion-padding">
      <h2 class="core-heading">{{ name() }}</h2>
      <ion-textarea
        label="Feedback"
        labelPlacement="stacked"
        fill="outline"
        [value]="feedback()"
        (ionInput)="feedback.set($event.detail.value ?? '')"
      />
      <p role="status">{{ saved() ? 'Saved: ' + saved() : 'Nothing saved yet' }}</p>
      <ion-button fill="outline" (click)="nav.push('icons')">Open another page</ion-button>
    </ion-content>
  `,
})
export class SubmissionExample {
  /**
   * The row of the list passes this in; the default shows when the page is opened without a name.
   */
  readonly name = input('A learner');

  protected readonly nav = inject(CoreNavController);
  /**
   * Equal to saved at the start, as both are empty, so an untouched page can be left without a
   * question.
   */
  protected readonly feedback = signal('');
  protected readonly saved = signal('');
  protected readonly isBusy = signal(false);
  /**
   * While this is 0, the menu item "Files" is hidden; any other number shows it with that number
   * as its badge.
   */
  protected readonly files = signal(0);
  private readonly domUtils = inject(CoreDomUtilsProvider);

  constructor() {
    // inject works here but not in the callback, which runs later; that is why domUtils is a
    // field. The dialog is asked for only if the texts differ, so typing the saved text again also
    // lets the user leave at once.
    inject(CorePage).checkBeforeLeaving(() => this.feedback() === this.saved() || this.domUtils.confirmLeaving());
  }

  protected save(): void {
    // Makes both texts equal, which disables Save and drops the question on leaving.
    this.saved.set(this.feedback());
  }

  /**
   * The item does not close the menu on a click, so the changes can be seen in it: a spinner at
   * once, then after one second three files and the usual icon, and after two seconds the call of
   * done.
   */
  protected refresh(done: CoreContextMenuDone): void {
    this.isBusy.set(true);
    setTimeout(() => {
      this.files.set(3);
      this.isBusy.set(false);
      setTimeout(done, 1000);
    }, 1000);
  }
}
