import type { ChildProcess } from 'node:child_process';
import { once } from 'node:events';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { findBrowser } from '../../scripts/install.js';
import { findFreePorts } from '../free-ports';
import { launchFirefox } from './firefox';
import type { Engine } from './user';

/** Starts a program that ends with the test. */
export type Start = (command: string, args: readonly string[], env?: NodeJS.ProcessEnv) => ChildProcess;

export type Launch = (start: Start, profile: string) => Promise<Engine>;

/** In milliseconds. */
const PATIENCE = 60_000;
const PAUSE = 100;

const launchChromium: Launch = async (start) => {
  const args = ['--headless', '--no-sandbox', '--window-size=390,800'];
  const send = await openDriver(start, 'chromedriver', { 'goog:chromeOptions': { binary: findBrowser(), args } });
  return {
    send,
    setOnline: async (isOnline) => {
      const network_conditions = { offline: !isOnline, latency: 0, throughput: 0 };
      await send('chromium/network_conditions', { network_conditions });
    },
    compose: async (letters, text) => {
      for (let end = 1; end <= letters.length; end++) {
        const params = { text: letters.slice(0, end), selectionStart: end, selectionEnd: end };
        await send('goog/cdp/execute', { cmd: 'Input.imeSetComposition', params });
      }
      await send('goog/cdp/execute', { cmd: 'Input.insertText', params: { text } });
    },
  };
};

/** Needs a screen, which may be one that nobody sees. */
const launchWebKit: Launch = async (start, profile) => {
  const screen = start('Xvfb', ['-displayfd', '1', '-nolisten', 'tcp']);
  const [display] = await once(screen.stdout!, 'data');
  const args = ['-m', join(import.meta.dirname, 'webkit-window.js'), profile];
  const env = { DISPLAY: `:${String(display).trim()}` };
  const options = { 'webkitgtk:browserOptions': { binary: '/usr/bin/gjs', args } };
  const send = await openDriver(start, 'WebKitWebDriver', options, env);
  return {
    send,
    setOnline: async (isOnline) => {
      await send('execute/sync', { script: 'setOnline(arguments[0])', args: [isOnline] });
    },
    compose: async (...args) => {
      await send('execute/sync', { script: 'return compose(...arguments)', args });
    },
  };
};

export const ENGINES: Readonly<Record<string, Launch>> = {
  Chromium: launchChromium,
  Firefox: launchFirefox,
  WebKit: launchWebKit,
};

async function openDriver(
  start: Start,
  command: string,
  options: object,
  env?: NodeJS.ProcessEnv,
): Promise<Engine['send']> {
  const [port] = await findFreePorts(1);
  start(command, [`--port=${port}`], env);
  const ask = async (path: string, parameters?: object) => {
    const request = parameters && { method: 'POST', body: JSON.stringify(parameters) };
    // A page that hangs answers nothing.
    const signal = AbortSignal.timeout(PATIENCE);
    const response = await fetch(`http://127.0.0.1:${port}${path}`, { ...request, signal });
    const { value } = await response.json();
    if (!response.ok) {
      throw new Error(`${value.error}: ${value.message}`);
    }
    return value;
  };
  while (!(await ask('/status').catch(() => undefined))) {
    await pause(PAUSE);
  }
  const { sessionId } = await ask('/session', { capabilities: { alwaysMatch: options } });
  return (name, parameters = {}) => ask(`/session/${sessionId}/${name}`, parameters);
}
