import { isLocalFile, toLocalPath } from '@platform/files/local-address';

const { clients } = self as unknown as ServiceWorkerGlobalScope;

/** Leads a window to its end. Where the browser does not close it, what it has shown is gone at least. */
export const CLOSING = '/files/closing';
const CLOSING_PAGE = '<!doctype html><title></title><script>close()</script>';

export function answerClosing(): Response {
  return new Response(CLOSING_PAGE, { headers: { 'Content-Type': 'text/html' } });
}

/** Closes all windows with files that are not of this account. The app itself forgets its windows when it starts anew. */
export async function closeFilesOfOthers(siteId: string): Promise<void> {
  const windows = await clients.matchAll({ type: 'window' });
  const isOwn = (url: string) => siteId !== '' && toLocalPath(url).startsWith(`sites/${siteId}/`);
  const others = windows.filter(({ url }) => isLocalFile(url) && !isOwn(url));
  await Promise.allSettled(others.map((opened) => opened.navigate(CLOSING)));
}
