import { Component, computed, inject } from '@angular/core';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreConfigConstants } from '@core/services/config-constants';
import { Device } from '@platform/device';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A position, which opens on a map. */
@Component({
  selector: 'addon-mod-data-field-latlong',
  imports: [CoreLinkDirective],
  template: `
    @if (position(); as position) {
      <a core-link [href]="getLatLongLink(position)">{{ formatLatLong(position) }}</a>
    }
  `,
})
export class AddonModDataFieldLatlongComponent extends AddonModDataFieldBaseComponent {
  private readonly map = inject(Device).isAndroid ? 'geo:0,0' : inject(CoreConfigConstants).values.mapservice;

  protected readonly position = computed(() => {
    const { north, east } = this.value() ?? {};
    return north === undefined || east === undefined ? undefined : { north, east };
  });

  protected getLatLongLink({ north, east }: Position): string {
    return `${this.map}?q=${north},${east}`;
  }

  protected formatLatLong({ north, east }: Position): string {
    const [latitude, longitude] = [north, east].map((degrees) => `${Math.abs(degrees).toFixed(4)}°`);
    return `${latitude}${north < 0 ? 'S' : 'N'} ${longitude}${east < 0 ? 'W' : 'E'}`;
  }
}

interface Position {
  readonly north: number;
  readonly east: number;
}
