import { codeProblem, loadAsset, loadAssetIfAny, loadCode, loadQuietly } from './load-code';

const NOT_FETCHED = new TypeError('Failed to fetch dynamically imported module: https://app.example/chunk.js');

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

function answer(isServerReached: boolean): void {
  vi.stubGlobal('fetch', async () => {
    if (!isServerReached) {
      throw new TypeError('Failed to fetch');
    }
    return new Response();
  });
  onTestFinished(() => void vi.unstubAllGlobals());
}

test('a part that the network keeps back comes when it returns, and the user is told until then', async () => {
  answer(false);
  const load = vi.fn().mockRejectedValueOnce(NOT_FETCHED).mockRejectedValueOnce(NOT_FETCHED).mockResolvedValue('part');
  const part = loadCode(load);
  await vi.advanceTimersByTimeAsync(0);
  expect(codeProblem()).toBe('network');
  await vi.advanceTimersByTimeAsync(1000);
  expect(load).toHaveBeenCalledTimes(2);
  dispatchEvent(new Event('online'));
  expect(await part).toBe('part');
  expect(codeProblem()).toBeUndefined();
});

test('nobody is told of a part for which nobody waits', async () => {
  answer(false);
  const load = vi.fn().mockRejectedValueOnce(NOT_FETCHED).mockResolvedValue('part');
  const part = loadQuietly(load);
  await vi.advanceTimersByTimeAsync(0);
  expect(codeProblem()).toBeUndefined();
  dispatchEvent(new Event('online'));
  expect(await part).toBe('part');
});

test('a part that the server no longer has is told from a network that is away', async () => {
  answer(true);
  const load = vi.fn().mockRejectedValueOnce(NOT_FETCHED).mockRejectedValueOnce(NOT_FETCHED).mockResolvedValue('part');
  const part = loadCode(load);
  await vi.advanceTimersByTimeAsync(1000);
  expect(codeProblem()).toBe('outdated');
  await vi.advanceTimersByTimeAsync(2000);
  expect(await part).toBe('part');
});

test('a file is waited for until the server has it in place of the start page, unless it need not exist', async () => {
  const startPage = () => new Response('<!doctype html>', { headers: { 'content-type': 'text/html' } });
  const ask = vi.fn().mockImplementation(async () => startPage());
  vi.stubGlobal('fetch', ask);
  onTestFinished(() => void vi.unstubAllGlobals());
  expect(await loadAssetIfAny('assets/countries/da.json')).toBeUndefined();
  const file = loadAsset('assets/config.json');
  await vi.advanceTimersByTimeAsync(1000);
  ask.mockResolvedValue(new Response('{}'));
  await vi.advanceTimersByTimeAsync(2000);
  expect(await (await file).text()).toBe('{}');
});

test('a part that fails by itself fails at once', async () => {
  const fault = new TypeError('undefined is not a function');
  await expect(loadCode(() => Promise.reject(fault))).rejects.toBe(fault);
});
