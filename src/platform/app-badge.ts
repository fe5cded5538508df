/** Shows a number on the icon of the installed app, where the browser can. 0 takes it away. */
export function showAppBadge(number: number): void {
  // A browser that does not let the app do so is one that cannot.
  navigator.setAppBadge?.(number).catch(() => undefined);
}
