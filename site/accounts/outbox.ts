import type { SiteState } from '../state';

/** The site sends nothing: its messages lie in the outbox, where tests and people read them. */
export function send(site: SiteState, to: string, text: string, code?: string): void {
  site.records.outbox.push({ to, text, code, time: site.now() });
}
