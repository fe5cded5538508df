/*
 * Shows a position as a link to a map, or two text inputs for its degrees while an entry is
 * edited. Both halves are separate controls of the form, and the field has no main control. The
 * text of the link also decides whether there is a link at all.
 */
import { Component, computed, inject, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreConfigConstants } from '@core/services/config-constants';
import { Device } from '@platform/device';
import { AddonModDataFieldBaseComponent } from './field-base';
import { writePosition } from './field-values';

/** A position, which opens on a map. */
@Component({
  selector: 'addon-mod-data-field-latlong',
  imports: [CoreLinkDirective, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (isEditMode()) {
      <!-- Only for what is typed: a longer position of the site stays, and harms nothing. -->
      <div role="group" class="core-number" [attr.aria-label]="field().name">
        <label class="core-field">
          <input
            [attr.maxlength]="10"
            [formControl]="north()"
            [attr.aria-label]="'addon.mod_data.latitude' | translate"
          />
          <span>°N</span>
        </label>
        <label class="core-field">
          <input
            [attr.maxlength]="10"
            [formControl]="east()"
            [attr.aria-label]="'addon.mod_data.longitude' | translate"
          />
          <span>°E</span>
        </label>
      </div>
    } @else if (position(); as position) {
      <a core-link [href]="getLatLongLink()">{{ position }}</a>
    }
  `,
  styles: `
    label {
      flex-direction: row;
      align-items: center;
      margin-bottom: var(--space-2);
    }

    span {
      white-space: nowrap;
    }
  `,
})
export class AddonModDataFieldLatlongComponent extends AddonModDataFieldBaseComponent {
  /**
   * On Android a "geo:" address leaves the choice of app to the device, and the place goes into
   * its query; elsewhere the configured map service takes the same query.
   */
  private readonly map = inject(Device).isAndroid ? 'geo:0,0' : inject(CoreConfigConstants).values.mapservice;

  protected readonly north = signal(new FormControl());
  protected readonly east = signal(new FormControl());
  /**
   * Empty when either half is missing, and then the template shows no link.
   */
  protected readonly position = computed(() => writePosition(this.value() ?? {}));

  /**
   * The base method is not called, since it would add a control without a suffix that no input
   * here uses. North is "_0" and east "_1", matching the parts "0" and "1" in which the values of
   * an entry are read.
   */
  protected override init(): void {
    this.north.set(this.addControl('_0'));
    this.east.set(this.addControl('_1'));
  }

  /**
   * Called only where the position has a text, so the value and both halves exist. North 48.2 and
   * east 16.37 end the address with "?q=48.2,16.37".
   */
  protected getLatLongLink(): string {
    const { north, east } = this.value()!;
    return `${this.map}?q=${north},${east}`;
  }
}
