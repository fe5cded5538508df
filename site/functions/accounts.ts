import { useSignInCode } from '../sign-in';
import { type OpenHandlers, text } from './define';

export const accountFunctions = {
  core_auth_get_token: {
    params: { code: text, passport: text },
    answer({ code, passport }, site) {
      const { token, privatetoken } = useSignInCode(site, code, passport);
      return { token, privatetoken, siteurl: site.address };
    },
  },
  core_auth_check_password_reset: {
    params: {},
    answer: (_, site) => ({ status: site.offered().includes('core_auth_start_password_reset') }),
  },
} satisfies OpenHandlers;
