import type { UserRole } from '@contract/users';

/** Profile data as lines of text; empty when there is nothing to show. */
export abstract class CoreUserHelperProvider {
  abstract formatAddress(address: string, city: string, country: string): string;

  abstract formatRoleList(roles?: readonly UserRole[]): string;
}
