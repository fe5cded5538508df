/*
 * Checks how the lead of a site's clock is learnt, kept and shown. The first test lets answers of
 * a test server set it, the second feeds `follow` with bare numbers, and the third watches a
 * computed value move on through `followClock`.
 */
import { computed } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { startApp } from '@testing/start-app';
import { CoreSiteClock, followClock } from './site-clock.service';
import { CoreSitesProvider } from './sites.service';

const HOUR = 3600;

test('the time of a site is that of its clock, after a restart without a network, too', async () => {
  const { server, site, restart } = await startApp([]);
  const getError = () => Math.abs(TestBed.inject(CoreSiteClock).timestamp() - server.state.now());
  for (const seconds of [2 * HOUR, -3 * HOUR]) {
    server.control('clock', { seconds });
    await site.fetchSiteInfo();
    expect(getError()).toBeLessThanOrEqual(1);
  }
  server.reached = false;
  await restart();
  expect(getError()).toBeLessThanOrEqual(1);
  await TestBed.inject(CoreSitesProvider).deleteSite(site.getId());
  expect(localStorage).toHaveLength(0);
});

test('a slow answer says no more than how late it may be', () => {
  const clock = TestBed.inject(CoreSiteClock);
  vi.useFakeTimers({ now: 100_000, toFake: ['Date'] });
  const follow = (...answer: [time: number, asked: number]) => {
    clock.follow('one', ...answer);
    return clock.getLead('one');
  };
  expect(follow(81_000, 80_000)).toBe(0);
  // The site's 70,000 and the second it may be short of, less 80,000, leave a lead of at most
  // -9000. The old 0 is pulled just that far.
  expect(follow(70_000, 80_000)).toBe(-9000);
  expect(follow(70_000, 99_000)).toBe(-28_000);
  // This answer allows -29,000 to -27,500, so the lead of -28,000 stays.
  expect(follow(71_000, 99_500)).toBe(-28_000);
  vi.useRealTimers();
});

test('how long there is left goes on while a page stays open', () => {
  vi.useFakeTimers({ now: 100_000 });
  const now = TestBed.runInInjectionContext(followClock);
  const left = computed(() => 400 - now());
  expect(left()).toBe(300);
  vi.advanceTimersByTime(60_000);
  expect(left()).toBe(240);
  // A phone that wakes has let no timer run.
  vi.setSystemTime(300_000);
  // The new system time alone would leave `left` at 240, since only a tick has it computed again.
  document.dispatchEvent(new Event('visibilitychange'));
  expect(left()).toBe(100);
  vi.useRealTimers();
});
