import { isLocalFile, toLocalPath } from '@platform/files/local-address';

const { clients } = self as unknown as ServiceWorkerGlobalScope;

const CLOSING_PAGE = '<!doctype html><title></title><script>close()</script>';
/** At these addresses windows come to their end. */
const closing = new Set<string>();

export function isClosing({ mode, url }: Request): boolean {
  return mode === 'navigate' && closing.has(dropHash(url));
}

export function answerClosing(): Response {
  return new Response(CLOSING_PAGE, { headers: { 'Content-Type': 'text/html' } });
}

/**
 * Closes all windows with files that are not of this account. The app itself forgets its windows when it starts anew. Where the
 * browser does not close one, what it has shown is gone at least: at the same address no step back leads there.
 */
export async function closeFilesOfOthers(siteId: string): Promise<void> {
  const windows = await clients.matchAll({ type: 'window' });
  const isOwn = (url: string) => siteId !== '' && toLocalPath(url).startsWith(`sites/${siteId}/`);
  const others = windows.filter(({ url }) => isLocalFile(url) && !isOwn(url));
  const addresses = others.map(({ url }) => dropHash(url));
  addresses.forEach((address) => closing.add(address));
  await Promise.allSettled(others.map((opened, index) => opened.navigate(addresses[index])));
  addresses.forEach((address) => closing.delete(address));
}

function dropHash(address: string): string {
  return address.replace(/#.*/, '');
}
