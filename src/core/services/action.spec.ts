/*
 * Checks that an action ignores calls while its work runs, and is free again after a failure.
 */
import { action } from './action';

test('takes no second tap until the work of the first one is done, however it ends', async () => {
  const ends: (() => void)[] = [];
  const started: string[] = [];
  const send = action(async (text: string) => {
    started.push(text);
    await new Promise<void>((resolve, reject) => ends.push(text === 'fails' ? () => reject(new Error(text)) : resolve));
  });

  const first = send('fails');
  await send('second tap');
  expect(started).toEqual(['fails']);
  expect(send.running()).toBe(true);
  // The entry is there already, because the work and the promise's executor run synchronously
  // within send('fails').
  ends[0]();
  await expect(first).rejects.toThrow('fails');
  expect(send.running()).toBe(false);
  // Not awaited, since nothing ends this work.
  void send('again');
  expect(started).toEqual(['fails', 'again']);
});
