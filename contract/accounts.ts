import type { Done } from './common';

export interface AuthStatus {
  status: string;
  notice: string;
}

export interface OpenAccountFunctions {
  core_auth_get_token: {
    args: { code: string; passport: string };
    answer: { token: string; privatetoken: string; siteurl: string };
  };
  core_auth_check_password_reset: { args: Record<string, never>; answer: { status: boolean } };
}

export interface AccountFunctions {
  core_user_log_view: { args: { userid: number; courseid?: number }; answer: Done };
}
