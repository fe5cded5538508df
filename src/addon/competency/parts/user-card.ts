/*
 * Shows a user's name beside their picture or a person icon. The icon stands for a profileimageurl
 * of exactly true, and the comparison has to be strict: an address is truthy as well, so a plain
 * truth test would replace all pictures by the icon. Other values are turned into a string for the
 * image's src.
 */
import { Component, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { AddonCompetencyUser } from '../competency.records';

/** Whose plans or competencies show, where they are not those of the signed-in user. */
@Component({
  selector: 'addon-competency-user-card',
  imports: [CoreExternalContentDirective, CoreIconComponent, CoreTranslatePipe],
  template: `
    <div class="core-group">
      <div class="core-row">
        @if (user().profileimageurl === true) {
          <core-icon name="person" />
        } @else {
          <img
            core-external-content
            [src]="user().profileimageurl.toString()"
            [alt]="'core.pictureof' | translate: { $a: user().fullname }"
          />
        }
        <h2 class="core-row-text">{{ user().fullname }}</h2>
      </div>
    </div>
  `,
})
export class AddonCompetencyUserCardComponent {
  readonly user = input.required<AddonCompetencyUser>();
}
