/*
 * Runs the automatic save on fake timers with answers that stay the same from the start.
 */
import { TestBed } from '@angular/core/testing';
import { CorePopovers } from '@core/navigation/popovers.service';
import { AddonModQuizAutoSave } from './auto-save';

test('what is typed in the first seconds of a page is saved, too', async () => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const providers = [AddonModQuizAutoSave, { provide: CorePopovers, useValue: { prepare: async () => {} } }];
  TestBed.configureTestingModule({ providers });
  const save = vi.fn().mockResolvedValue(true);
  const source = { period: 5, getAnswers: () => ({ answer: 'a heron' }), save, isTimeNearlyOver: () => false };
  TestBed.inject(AddonModQuizAutoSave).startCheckChangesProcess(source);
  // The check at 2.5 s differs from the empty start, so the save comes at 7.5 s; the later checks
  // find nothing new.
  await vi.advanceTimersByTimeAsync(30_000);
  expect(save).toHaveBeenCalledOnce();
});
