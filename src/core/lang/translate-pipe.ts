import { Pipe, PipeTransform, inject } from '@angular/core';
import { CoreLangProvider } from './lang.service';

/** Impure because a change of language changes the result; the signal it reads redraws the template. */
@Pipe({ name: 'translate', pure: false })
export class CoreTranslatePipe implements PipeTransform {
  private readonly lang = inject(CoreLangProvider);

  transform(key: string, values?: Readonly<Record<string, unknown>>): string {
    return this.lang.instant(key, values);
  }
}
