/** Characters that no server minds. */
const HARMLESS = 2000;

/**
 * Deletes the cookies of this host, since the app uses none. Those of the domains above it belong to the organisation, and
 * go only when there are so many that servers refuse the requests.
 */
export function deleteCookies(): void {
  if (!document.cookie) {
    return;
  }
  const names = location.hostname.split('.');
  deleteFrom('');
  deleteFrom(`; domain=${location.hostname}`);
  while (names.shift() && names.length && document.cookie.length > HARMLESS) {
    deleteFrom(`; domain=${names.join('.')}`);
  }
}

function deleteFrom(domain: string): void {
  for (const cookie of document.cookie.split('; ')) {
    document.cookie = `${cookie.split('=')[0]}=; path=/; max-age=0${domain}`;
  }
}
