import { ENTRANCE, TABS, TAPPED_NOTIFICATION, type TabMessage } from '@platform/entrance';
import { isLocalFile } from '@platform/files/local-address';

const { clients, location } = self as unknown as ServiceWorkerGlobalScope;

/** Brings the app into sight, or opens it, and tells it which notification was tapped. */
export async function openTapped({ tag }: Notification): Promise<void> {
  const address = `${location.origin}${ENTRANCE}?${new URLSearchParams({ [TAPPED_NOTIFICATION]: tag })}`;
  // The first one is that which the user saw last. Files of the device open in windows of their own.
  const windows = await clients.matchAll({ type: 'window', includeUncontrolled: true });
  const app = windows.find(({ url }) => !isLocalFile(url));
  if (app) {
    new BroadcastChannel(TABS).postMessage({ type: 'open', address } satisfies TabMessage);
    await app.focus();
  } else {
    await clients.openWindow(address);
  }
}
