/*
 * Puts a hidden input with the name and value of the question's seen field into the page, and
 * renders nothing when the question has no such field.
 */
import { Component } from '@angular/core';
import { CoreQuestionBaseComponent } from '@core/question/question-base';

/** Tells the site that the user has seen the information. */
@Component({
  selector: 'addon-qbehaviour-informationitem',
  template: `
    @if (question().behaviourSeenInput; as seen) {
      <input type="hidden" [name]="seen.name" [value]="seen.value" />
    }
  `,
})
export class AddonQbehaviourInformationItemComponent extends CoreQuestionBaseComponent {
  constructor() {
    super('AddonQbehaviourInformationItemComponent');
  }
}
