import type { CaptchaChallenge } from '../records/accounts';
import { secret, take } from '../sign-in';
import type { SiteState } from '../state';

export const CAPTCHA_SECONDS = 600;

export function makeChallenge(site: SiteState): CaptchaChallenge {
  const [first, second] = crypto.getRandomValues(new Uint8Array(2));
  const terms = [2 + (first % 8), 2 + (second % 8)] as const;
  const challenge = { id: secret(), terms, expires: site.now() + CAPTCHA_SECONDS };
  site.records.captchas.push(challenge);
  return challenge;
}

/** Gives the token for the right answer. Each challenge takes one answer. */
export function solveChallenge(site: SiteState, id: string, answer: string): string | undefined {
  const challenge = take(site.records.captchas, (candidate) => candidate.id === id && !candidate.token);
  if (!challenge || challenge.expires < site.now() || Number(answer) !== challenge.terms[0] + challenge.terms[1]) {
    return undefined;
  }
  const token = secret();
  site.records.captchas.push({ ...challenge, token, expires: site.now() + CAPTCHA_SECONDS });
  return token;
}

export function isCaptchaToken(site: SiteState, token = ''): boolean {
  return site.records.captchas.some(
    (challenge) => token && challenge.token === token && challenge.expires >= site.now(),
  );
}

export function useCaptchaToken({ records }: SiteState, token = ''): void {
  take(records.captchas, (challenge) => challenge.token === token);
}
