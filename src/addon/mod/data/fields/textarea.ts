import { Component } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonModDataFieldBaseComponent } from './field-base';

@Component({
  selector: 'addon-mod-data-field-textarea',
  imports: [CoreFormatTextDirective],
  template: '<core-format-text [text]="value()?.content" [component]="component" [componentId]="componentId()" />',
})
export class AddonModDataFieldTextareaComponent extends AddonModDataFieldBaseComponent {}
