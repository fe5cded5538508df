import { TestBed } from '@angular/core/testing';
import { CoreIcons } from '@core/components/icon-sets/icons.service';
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

  const icons = TestBed.inject(CoreIcons);
  const names = menu
    .getHandlers()()
    .map(({ icon }) => icon);
  expect(names.length).toBeGreaterThan(3);
  for (const icon of names.filter((name) => !name.startsWith('fa-'))) {
    await icons.find(icon);
    await icons.find(`${icon}-outline`);
    expect(fetchFile, icon).not.toHaveBeenCalled();
  }
});
