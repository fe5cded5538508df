import type { Page } from '@playwright/test';

/** The browser of these tests has no notifications. What the app would show is kept as long as its other data. */
export function standInForNotifications(): void {
  if (!isSecureContext) {
    return;
  }
  const shown = () => JSON.parse(localStorage.getItem('shown') ?? '[]');
  Object.defineProperty(Notification, 'permission', { get: () => localStorage.getItem('permission') ?? 'default' });
  Notification.requestPermission = async () => {
    localStorage.setItem('permission', 'granted');
    return 'granted';
  };
  ServiceWorkerRegistration.prototype.showNotification = async (title, options) => {
    localStorage.setItem('shown', JSON.stringify([...shown(), { title, tag: options?.tag }]));
  };
}

export const readShown = (page: Page): Promise<{ title: string; tag: string }[]> =>
  page.evaluate(() => JSON.parse(localStorage.getItem('shown') ?? '[]'));
