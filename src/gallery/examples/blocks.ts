/*
 * Draws notes, three kinds of rows, a card and an empty box from fixed text and three small
 * arrays, without a service or any changing state. The first list makes the whole row a button,
 * the second puts a button beside a link, and the third pairs terms with values. None of the
 * buttons has a click handler here.
 */
import { Component } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreNoteComponent } from '@core/components/note/note';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** What lists, detail pages, notes and empty states are made of. */
@Component({
  selector: 'page-blocks-example',
  imports: [
    CoreEmptyBoxComponent,
    CoreIconComponent,
    CoreNoteComponent,
    CorePageHeaderComponent,
    IonButton,
    IonContent,
  ],
  template: `
    <core-page-header>Lists, notes and cards</core-page-header>
    <ion-content>
      <div class="core-column">
        <core-note>The pond is frozen until March.</core-note>
        <core-note kind="warning">Your work here waits to be sent.</core-note>
        <core-note kind="error">The diary closed yesterday. <a href="#">Ask your teacher</a> for more time.</core-note>
        <core-note kind="success">Your answers were saved.</core-note>

        <h2 class="core-heading">Rows that open something</h2>
        <ul class="core-group">
          @for (row of rows; track row.title) {
            <li>
              <button type="button" class="core-row">
                <core-icon [name]="row.icon" />
                <span class="core-row-text"
                  >{{ row.title }} <small>{{ row.detail }}</small></span
                >
                <span class="core-badge">{{ row.state }}</span>
              </button>
            </li>
          }
        </ul>

        <h2 class="core-heading">Rows with a picture and an action</h2>
        <ul class="core-group">
          @for (name of people; track name) {
            <li>
              <a class="core-row" href="#">
                <img src="assets/img/user-avatar.png" alt="" />
                <span class="core-row-text">{{ name }}</span>
              </a>
              <ion-button fill="clear" [attr.aria-label]="'Write to ' + name">
                <core-icon slot="icon-only" name="send" />
              </ion-button>
            </li>
          }
        </ul>

        <h2 class="core-heading">Rows that only tell</h2>
        <dl class="core-group core-facts">
          @for (fact of facts; track fact[0]) {
            <div class="core-row">
              <dt>{{ fact[0] }}</dt>
              <dd>{{ fact[1] }}</dd>
            </div>
          }
        </dl>

        <h2 class="core-heading">A card</h2>
        <article class="core-card">
          <h3>Bring your own jar</h3>
          <p>We take samples on Thursday. A jar with a lid is best, and boots help.</p>
        </article>

        <h2 class="core-heading">Nothing to show</h2>
        <div class="core-card"><core-empty-box icon="chatbubbles" message="Nobody has written yet." /></div>
      </div>
    </ion-content>
  `,
})
export class BlocksExample {
  /**
   * The title is the track key, so no two rows may share one. The state is a string because the
   * badge holds words as well as counts: '3' in the first row, 'Complete, but for one group' in
   * the second. That second row is long in both its title and its badge, which shows how the two
   * share the width.
   */
  protected readonly rows = [
    { icon: 'book', title: 'Pond diary', detail: 'Post what you saw at the pond this week', state: '3' },
    {
      icon: 'people',
      title: 'Groups for the excursion to the lake behind the old railway station',
      detail: '12 people',
      state: 'Complete, but for one group',
    },
    { icon: 'calendar', title: 'Water samples', detail: 'Thursday, 10:00', state: 'New' },
  ];
  /**
   * Each name is the track key, the text of the link and the end of the button's label: 'Amina
   * Diallo' gives 'Write to Amina Diallo'. The button holds nothing but an icon, so without that
   * label a screen reader could not tell one row's button from the next. The picture has an empty
   * alt because the name stands right beside it.
   */
  protected readonly people = ['Amina Diallo', 'Marta Lindqvist'];
  /**
   * Pairs in a fixed order: item 0 is the term and the track key, item 1 is the value. The
   * inferred type is string[][], so the compiler does not notice a pair that lacks its second
   * item.
   */
  protected readonly facts = [
    ['Opened', '3 March'],
    ['Closes', '30 June'],
  ];
}
