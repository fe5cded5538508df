import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { remembered } from './remembered';

/** A number of bytes as a size with its unit: 1.5 MB. */
@Pipe({ name: 'coreBytesToSize', pure: false })
export class CoreBytesToSizePipe implements PipeTransform {
  private readonly lang = inject(CoreLangProvider);

  readonly transform = remembered((bytes: number) => formatBytes(bytes, this.lang));
}

/** The browser could do it, too, but the first number that it writes takes as long as several rows of a list. */
export function formatBytes(bytes: number, lang: CoreLangProvider): string {
  const [byte, ...units] = lang.instant('core.sizeunits').split(', ');
  const power = Math.min(Math.floor(Math.log2(Math.max(bytes, 1)) / 10), units.length - 1);
  const number = String(Math.round((bytes / 1024 ** power) * 10) / 10);
  const unit = bytes === 1 ? byte : units[power];
  return `${number.replace('.', () => lang.instant('core.decimalsep'))} ${unit}`;
}
