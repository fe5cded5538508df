/*
 * Shows the field's content as formatted text, and in edit mode puts a rich text editor on its
 * control instead. Both get the component and its id along. In a mode other than edit there is
 * nothing to type into here.
 */
import { Component } from '@angular/core';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonModDataFieldBaseComponent } from './field-base';

@Component({
  selector: 'addon-mod-data-field-textarea',
  imports: [CoreFormatTextDirective, CoreRichTextEditorComponent],
  template: `
    @if (isEditMode()) {
      <core-rich-text-editor
        [name]="nameControl('')"
        [control]="control()"
        [placeholder]="field().name"
        [component]="component"
        [componentId]="componentId()"
      />
    } @else {
      <core-format-text [text]="value()?.content" [component]="component" [componentId]="componentId()" />
    }
  `,
})
export class AddonModDataFieldTextareaComponent extends AddonModDataFieldBaseComponent {}
