import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { remembered } from './remembered';

const UNITS = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte'];

/** A number of bytes as a size with its unit: 1.5 MB. */
@Pipe({ name: 'coreBytesToSize', pure: false })
export class CoreBytesToSizePipe implements PipeTransform {
  private readonly lang = inject(CoreLangProvider);

  readonly transform = remembered((bytes: number) => formatBytes(bytes, this.lang.current()));
}

export function formatBytes(bytes: number, language: string): string {
  const power = Math.min(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), UNITS.length - 1);
  const format = new Intl.NumberFormat(language, {
    style: 'unit',
    unit: UNITS[power],
    unitDisplay: power ? 'short' : 'long',
    maximumFractionDigits: 1,
  });
  return format.format(bytes / 1024 ** power);
}
