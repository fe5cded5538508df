/*
 * Shows a formatted text from a user profile, or a rich text editor for it in a form. The base
 * class does the rest: it picks the branch of the template and makes the control that the editor
 * and the error list share.
 */
import { Component } from '@angular/core';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { AddonUserProfileFieldBase } from './profile-field-base';

/**
 * The heading is not tied to the editor as a label would be; the editor gets the name as its
 * placeholder.
 */
@Component({
  selector: 'addon-user-profile-field-textarea',
  imports: [CoreFormatTextDirective, CoreInputErrorsComponent, CoreMarkRequiredDirective, CoreRichTextEditorComponent],
  template: `
    @if (shown(); as field) {
      <h2>{{ field.name }}</h2>
      <core-format-text [text]="field.value" />
    } @else if (edited(); as field) {
      <h2 [core-mark-required]="field.required">{{ field.name }}</h2>
      <core-rich-text-editor [placeholder]="field.name" [control]="control()" />
      <core-input-errors [control]="control()" />
    }
  `,
  styleUrl: './profile-field.scss',
})
export class AddonUserProfileFieldTextareaComponent extends AddonUserProfileFieldBase {}
