/*
 * Binds a form control to the rich text editor and prints the value the editor last reported. New
 * text enters through the control, from the text input or a button, while changes come back
 * through contentChanged into the value signal. It is printed as JSON so that null and an empty
 * string can be told apart.
 */
import { JsonPipe } from '@angular/common';
import { Component, effect, input, signal } from '@angular/core';
import { FormControl, Validators } from '@angular/forms';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';

/** /gallery/editor?text=HTML begins with that text. */
@Component({
  selector: 'page-editor-example',
  imports: [CorePageHeaderComponent, CoreRichTextEditorComponent, IonButton, IonContent, JsonPipe],
  template: `
    <core-page-header>Text editor</core-page-header>
    <ion-content class="ion-padding">
      <ion-button size="small" (click)="control.setValue('<p>From <b>outside</b></p>')">New value</ion-button>
      <ion-button size="small" fill="outline" (click)="editor.clearText()">Empty</ion-button>
      <ion-button size="small" fill="outline" (click)="switch()">Disable</ion-button>
      <core-rich-text-editor
        #editor
        placeholder="Your message"
        component="gallery"
        [componentId]="1"
        [control]="control"
        (contentChanged)="value.set($event)"
      />
      <pre>{{ value() | json }}</pre>
    </ion-content>
  `,
  styles: 'pre { max-height: 6em; margin: 8px 0 0; overflow: auto; white-space: pre-wrap; overflow-wrap: anywhere; }',
})
export class EditorExample {
  readonly text = input('');
  protected readonly control = new FormControl('', Validators.required);
  /**
   * Allows null because a FormControl made this way is nullable: a reset without a value sets it
   * to null.
   */
  protected readonly value = signal<string | null>('');

  constructor() {
    // Inputs are not yet bound in the constructor, so reading text directly here would give its
    // default. The effect runs once the input is set and again whenever it changes, and each run
    // replaces what was typed.
    effect(() => this.control.setValue(this.text()));
  }

  /**
   * Works on the control and not on the editor, which has to follow its state. A disabled control
   * is left out of validation; enable runs the validators again.
   */
  protected switch(): void {
    if (this.control.disabled) {
      this.control.enable();
    } else {
      this.control.disable();
    }
  }
}
