/*
 * Lays out one form with an example of each kind of field, from plain text and a password to radio
 * buttons, checkboxes and a switch. No Angular form model stands behind it: the browser holds what
 * is typed or chosen, and the class supplies nothing but the texts of the choices. Most labels
 * wrap their field. The password's label points to an id instead, because its input lies inside
 * another component.
 */
import { Component } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreShowPasswordComponent } from '@core/components/show-password';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** What a form is made of: its fields, its choices and one clear first action. */
@Component({
  selector: 'page-form-example',
  imports: [
    CoreNoteComponent,
    CorePageHeaderComponent,
    CoreSendsByButtonDirective,
    CoreShowPasswordComponent,
    IonButton,
    IonContent,
  ],
  template: `
    <core-page-header>The parts of a form</core-page-header>
    <ion-content>
      <form core-sends-by-button class="core-column-reading core-form">
        <core-note>Your answers stay on this device until you send them.</core-note>
        <label class="core-field"><span>Name</span><input name="name" autocomplete="name" /></label>
        <div class="core-field">
          <label for="example-password">Password</label>
          <core-show-password name="password">
            <input id="example-password" name="password" type="password" autocomplete="off" />
          </core-show-password>
        </div>
        <label class="core-field"><span>Account</span><input readonly name="account" value="lena" /></label>
        <label class="core-field">
          <span>Where do you live?</span>
          <select name="place">
            <option>In the town</option>
            <option>By the lake</option>
          </select>
        </label>
        <label class="core-field"><span>What did you see?</span><textarea name="text" rows="4"></textarea></label>
        <fieldset class="core-choices">
          <legend>When do you come to the pond?</legend>
          @for (day of days; track day) {
            <label
              ><input type="radio" name="day" [value]="day" /> <span>{{ day }}</span></label
            >
          }
        </fieldset>
        <fieldset class="core-choices">
          <legend>What do you bring?</legend>
          @for (thing of things; track thing) {
            <label
              ><input type="checkbox" name="thing" [value]="thing" /> <span>{{ thing }}</span></label
            >
          }
        </fieldset>
        <div class="core-group">
          <label class="core-row">
            <span class="core-row-text">Remind me <small>This takes effect at once</small></span>
            <input type="checkbox" role="switch" name="remind" />
          </label>
        </div>
        <div class="core-actions">
          <ion-button>Save my answers</ion-button>
          <ion-button fill="clear">Cancel</ion-button>
        </div>
      </form>
    </ion-content>
  `,
})
export class FormExample {
  /**
   * Each text is the value, the visible label and the track key at once, so no two may be alike.
   * The inputs share the name 'day', which makes the browser allow one choice among them. The last
   * text is far longer than the others and shows how a label behaves beside its button when it
   * needs more than one line.
   */
  protected readonly days = ['On Monday', 'On Thursday', 'On any day when it neither rains nor snows and the bus goes'];
  /**
   * These inputs also share a name, but checkboxes do not exclude each other. With both ticked,
   * the form's data holds 'thing' twice, once as 'A jar' and once as 'Boots'. Code that reads it
   * needs getAll of FormData, as get returns the first value alone.
   */
  protected readonly things = ['A jar', 'Boots'];
}
