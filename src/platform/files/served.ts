/** Milliseconds that the service worker may take to fetch the app at its first start. */
const PATIENCE = 20_000;

/** Whether this page gets local addresses. Before its first visit ends nobody answers them. */
export function areFilesServed(): boolean {
  return navigator.serviceWorker?.controller != null;
}

/** Gives the service worker back to a page that was loaded past it. At the first visit there is none to wait for. */
export async function rejoinServiceWorker(): Promise<void> {
  if (navigator.serviceWorker && !areFilesServed()) {
    const registration = await navigator.serviceWorker.getRegistration().catch(() => undefined);
    await (registration?.active && whenFilesServed());
  }
}

/** The windows of all other accounts' files close; without an id those of every account. */
export function keepFileWindowsOf(siteId: string): void {
  navigator.serviceWorker?.controller?.postMessage({ account: siteId });
}

/** Resolves when this page gets local addresses, or when there is no more hope for it. */
export async function whenFilesServed(): Promise<void> {
  const { serviceWorker } = navigator;
  if (!serviceWorker || areFilesServed()) {
    return;
  }
  const controlled = new Promise((resolve) =>
    serviceWorker.addEventListener('controllerchange', resolve, { once: true }),
  );
  // A page that was loaded past the service worker stays without it until that one asks for it.
  void serviceWorker.ready.then(({ active }) => active?.postMessage('claim'));
  await Promise.race([controlled, new Promise((resolve) => setTimeout(resolve, PATIENCE))]);
}
