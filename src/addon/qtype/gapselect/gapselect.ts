/*
 * Shows a gap select question with the shared template, while the base class prepares the fields.
 */
import { Component, ViewEncapsulation } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonQtypeFieldsInText } from '../fields-in-text';

/**
 * Without encapsulation the styles also reach markup that is inserted at run time.
 */
@Component({
  selector: 'addon-qtype-gapselect',
  imports: [CoreFormatTextDirective],
  templateUrl: '../fields-in-text.html',
  styleUrl: '../fields-in-text.scss',
  encapsulation: ViewEncapsulation.None,
})
export class AddonQtypeGapSelectComponent extends AddonQtypeFieldsInText {
  constructor() {
    super('AddonQtypeGapSelectComponent');
  }
}
