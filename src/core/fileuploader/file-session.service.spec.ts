/*
 * Checks that one account's list of files comes back as the same array, stays hidden from another
 * account and can be cleared.
 */
import { TestBed } from '@angular/core/testing';
import type { CoreFileEntry } from '@core/services/files.records';
import { MemoryDevice } from '@testing/memory-device';
import { CoreFileSessionProvider } from './file-session.service';

test('each account has its own lists', () => {
  new MemoryDevice().startApp();
  const session = TestBed.inject(CoreFileSessionProvider);
  const files: CoreFileEntry[] = [];
  session.setFiles('mod_assign', 1, files, 'lena');
  expect(session.getFiles('mod_assign', 1, 'lena')).toBe(files);
  expect(session.getFiles('mod_assign', 1, 'marta')).toEqual([]);

  session.clearFiles('mod_assign', 1, 'lena');
  // The new list is just as empty, so only its identity tells them apart.
  expect(session.getFiles('mod_assign', 1, 'lena')).not.toBe(files);
});
