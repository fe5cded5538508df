import { TestBed } from '@angular/core/testing';
import { findIcon } from '@core/components/icon-sets/find-icon';
import { CoreMainMenuDelegate } from '@core/mainmenu/mainmenu-delegate.service';
import { startApp } from '@testing/start-app';
import { FEATURES } from './features';

/** The file of all icons is many times as large as what the first page needs besides. */
test('the first page draws its menu without the file of all icons', async () => {
  await startApp(FEATURES);
  const menu = TestBed.inject(CoreMainMenuDelegate);
  await vi.waitFor(() => expect(menu.areHandlersLoaded()).toBe(true));
  const fetchFile = vi.fn(async () => new Response(''));
  vi.stubGlobal('fetch', fetchFile);

  const icons = menu.getHandlers()().map(({ icon }) => icon);
  expect(icons.length).toBeGreaterThan(3);
  for (const icon of icons.filter((name) => !name.startsWith('fa-'))) {
    await findIcon(icon);
    await findIcon(`${icon}-outline`);
    expect(fetchFile, icon).not.toHaveBeenCalled();
  }
});
