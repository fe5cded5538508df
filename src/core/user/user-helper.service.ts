import { Injectable, inject } from '@angular/core';
import type { UserRole } from '@contract/users';
import { CoreLangProvider } from '@core/lang/lang.service';

/** Roles that the app names in the user's language. The site names the others. */
const ROLES: Readonly<Record<string, string>> = {
  student: 'core.user.student',
  teacher: 'core.user.teacher',
  editingteacher: 'core.user.editingteacher',
  manager: 'core.user.manager',
};
const SEPARATOR = ', ';

/** Profile data as lines of text; empty when there is nothing to show. */
@Injectable({ providedIn: 'root' })
export class CoreUserHelperProvider {
  private readonly lang = inject(CoreLangProvider);

  formatAddress(address: string, city: string, country: string): string {
    return [address, city, country].filter(Boolean).join(SEPARATOR);
  }

  /** In the user's language. Sites answer the code of a country, or its name. */
  getCountryName(country = ''): string {
    const names = new Intl.DisplayNames(this.lang.locales(), { type: 'region' });
    return /^[A-Z]{2}$/.test(country) ? names.of(country)! : country;
  }

  formatRoleList(roles: readonly UserRole[] = []): string {
    return roles
      .map(({ shortname, name }) => (ROLES[shortname] ? this.lang.instant(ROLES[shortname]) : name))
      .join(SEPARATOR);
  }
}
