/** Browsers show these without running anything that lies in them. */
const HARMLESS = /^(application\/pdf|text\/plain\b.*|(audio|video)\/.+|image\/(?!svg).+)$/;
const SCRIPT = /script/;
/** Without its encoding browsers take it for one of the last century. */
const TEXT = 'text/plain; charset=utf-8';

/**
 * For a file that others wrote, so that nothing in it runs beside the app's data: pages and drawings come into a sandbox,
 * scripts as plain text.
 */
export function createHeaders(type: string): Record<string, string> {
  const shown = SCRIPT.test(type) || type === 'text/plain' ? TEXT : type;
  return {
    'Cache-Control': 'no-cache',
    'Content-Type': shown,
    'X-Content-Type-Options': 'nosniff',
    ...(!HARMLESS.test(shown) && { 'Content-Security-Policy': 'sandbox' }),
  };
}
