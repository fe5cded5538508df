/*
 * Makes a link to the address in the value's content, with the field's name as its words; without
 * content nothing shows.
 */
import { Component } from '@angular/core';
import { CoreLinkDirective } from '@core/directives/link';
import { AddonModDataFieldBaseComponent } from './field-base';

@Component({
  selector: 'addon-mod-data-field-url',
  imports: [CoreLinkDirective],
  template: `
    @if (value()?.content; as address) {
      <a core-link capture="true" [href]="address">{{ field().name }}</a>
    }
  `,
})
export class AddonModDataFieldUrlComponent extends AddonModDataFieldBaseComponent {}
