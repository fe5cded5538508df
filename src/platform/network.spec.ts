import { effect } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Network } from './network';

test.each([
  ['a request that asks first', (network: Network) => void network.online()],
  ['a page that comes into sight', () => void document.dispatchEvent(new Event('visibilitychange'))],
])('a network that comes back unannounced is found by %s', async (_, look) => {
  const device = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
  const network = TestBed.inject(Network);
  const seen: boolean[] = [];
  TestBed.runInInjectionContext(() => effect(() => void seen.push(network.online())));
  TestBed.tick();
  device.mockReturnValue(true);
  look(network);
  await Promise.resolve();
  TestBed.tick();
  expect(seen).toEqual([false, true]);
});
