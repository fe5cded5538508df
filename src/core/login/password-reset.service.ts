import { Injectable, inject } from '@angular/core';
import type { AuthStatus } from '@contract/accounts';
import type { SiteWarning } from '@contract/common';
import { CoreSiteClient } from '@core/sites/site-client.service';

/** What a step towards a new password came to. */
export type CoreLoginStatusResult = AuthStatus & { warnings?: SiteWarning[]; error?: string };

/** The steps by which a site gives a new password to who has forgotten theirs. */
@Injectable({ providedIn: 'root' })
export class CorePasswordReset {
  private readonly client = inject(CoreSiteClient);
  /** The last code that the site found right. It proves whose password is changed. */
  private checkedCode = '';

  async canRequestPasswordReset(siteUrl: string): Promise<boolean> {
    const { status } = await this.client.callOpen(siteUrl, 'core_auth_check_password_reset', {});
    return status;
  }

  /** One of the two is empty. */
  requestPasswordReset(siteUrl: string, username: string, email: string): Promise<CoreLoginStatusResult> {
    return this.client.callOpen(siteUrl, 'core_auth_start_password_reset', { username, email });
  }

  requestPasswordResetWithPhone(siteUrl: string, phone: string): Promise<CoreLoginStatusResult> {
    return this.client.callOpen(siteUrl, 'core_auth_start_phone_reset', { phone });
  }

  async requestCheckOTP(siteUrl: string, phone: string, code: string): Promise<CoreLoginStatusResult> {
    const answer = await this.client.callOpen(siteUrl, 'core_auth_check_phone_code', { phone, code });
    if (answer.status === 'codefound') {
      this.checkedCode = code;
    }
    return answer;
  }

  /** The site takes it together with the code that `requestCheckOTP` found right. */
  changeNewPassword(siteUrl: string, userid: number, password: string, phone: string): Promise<CoreLoginStatusResult> {
    const proof = { phone, code: this.checkedCode };
    return this.client.callOpen(siteUrl, 'core_auth_update_password', { userid, password, ...proof });
  }
}
