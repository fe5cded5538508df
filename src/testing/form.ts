import { EnvironmentInjector, createEnvironmentInjector, runInInjectionContext } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { CorePage } from '@core/navigation/page';
import type { CoreSyncServiceBase } from '@core/sync/sync-base';
import { CoreWriting } from '@core/sync/writing';

/** A form in a page of its own. What is `typed` there is the row that it would submit. */
export function makeForm<Row extends object>(sync: CoreSyncServiceBase<Row>) {
  const place = { visible: () => true, stack: { pane: () => undefined } };
  const page = { name: 'FormPage', params: {}, ...place, show: vi.fn(), giveWayTo: vi.fn(), keepParams: vi.fn() };
  const form = { typed: undefined as Row | undefined };
  const parent = TestBed.inject(EnvironmentInjector);
  const injector = createEnvironmentInjector([{ provide: CorePage, useValue: page }], parent);
  const writing = runInInjectionContext(injector, () => new CoreWriting(sync, () => form.typed));
  return { page, form, writing, leave: () => injector.destroy() };
}
