import { html } from 'hono/html';

/** Plain text, such as a name, for an answer that is markup. */
export function escapeHtml(text: string): string {
  return String(html`${text}`);
}
