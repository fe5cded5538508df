/*
 * Shows a multianswer question through the template and field handling that it shares with other
 * types whose fields stand in the text.
 */
import { Component, ViewEncapsulation } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { AddonQtypeFieldsInText } from '../fields-in-text';

@Component({
  selector: 'addon-qtype-multianswer',
  imports: [CoreFormatTextDirective],
  templateUrl: '../fields-in-text.html',
  styleUrl: '../fields-in-text.scss',
  encapsulation: ViewEncapsulation.None,
})
export class AddonQtypeMultiAnswerComponent extends AddonQtypeFieldsInText {
  /**
   * The name is all that this class passes to its base.
   */
  constructor() {
    super('AddonQtypeMultiAnswerComponent');
  }
}
