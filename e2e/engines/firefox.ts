import { once } from 'node:events';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { connect } from 'node:net';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import type { Launch } from './launch';

/** Debian has no driver for it. Its own protocol calls the commands by other names. */
const COMMANDS: Readonly<Record<string, string>> = {
  url: 'WebDriver:Navigate',
  refresh: 'WebDriver:Refresh',
  back: 'WebDriver:Back',
  actions: 'WebDriver:PerformActions',
  frame: 'WebDriver:SwitchToFrame',
  'execute/sync': 'WebDriver:ExecuteScript',
};

/** When the network is away there is no way to this computer either. */
const PREFERENCES = `
  user_pref('marionette.port', 0);
  user_pref('network.proxy.http', '127.0.0.1');
  user_pref('network.proxy.http_port', 1);
  user_pref('network.proxy.type', 0);
  user_pref('network.proxy.allow_hijacking_localhost', true);`;
const PAUSE = 100;
/** Runs with the rights of the browser. */
const COMPOSE = `
  const [letters, text] = arguments;
  const { classes, interfaces } = Components;
  const keyboard = classes['@mozilla.org/text-input-processor;1'].createInstance(interfaces.nsITextInputProcessor);
  keyboard.beginInputTransactionForTests(window);
  for (let end = 1; end <= letters.length; end++) {
    keyboard.setPendingCompositionString(letters.slice(0, end));
    keyboard.appendClauseToPendingComposition(end, keyboard.ATTR_RAW_CLAUSE);
    keyboard.setCaretInPendingComposition(end);
    keyboard.flushPendingComposition();
  }
  keyboard.commitCompositionWith(text);`;

export const launchFirefox: Launch = async (start, profile) => {
  mkdirSync(profile, { recursive: true });
  writeFileSync(join(profile, 'user.js'), PREFERENCES);
  start('firefox-esr', ['--headless', '--marionette', '--remote-allow-system-access', '--profile', profile]);
  const ask = await openConnection(await findPort(profile));
  await ask('WebDriver:NewSession');
  await ask('WebDriver:SetWindowRect', { width: 390, height: 800 });
  return {
    send: (command, parameters) => ask(COMMANDS[command], parameters),
    setOnline: async (isOnline) => {
      const script = `
        Services.io.offline = ${!isOnline};
        Services.prefs.setIntPref('network.proxy.type', ${isOnline ? 0 : 1});`;
      await ask('Marionette:SetContext', { value: 'chrome' });
      await ask('WebDriver:ExecuteScript', { script, args: [] });
      await ask('Marionette:SetContext', { value: 'content' });
    },
    compose: async (...args) => {
      await ask('WebDriver:ExecuteScript', { script: COMPOSE, args, sandbox: 'system' });
    },
  };
};

async function findPort(profile: string): Promise<number> {
  const file = join(profile, 'MarionetteActivePort');
  for (;;) {
    const port = existsSync(file) && Number(readFileSync(file, 'utf8'));
    if (port) {
      return port;
    }
    await pause(PAUSE);
  }
}

type Ask = (name: string, parameters?: object) => Promise<unknown>;

/** One call at a time. Before each message stands its length. */
async function openConnection(port: number): Promise<Ask> {
  const socket = connect(port, '127.0.0.1');
  const read = async () => {
    let message = Buffer.alloc(0);
    let length = 0;
    do {
      message = Buffer.concat([message, ...(await once(socket, 'data'))]);
      const start = message.indexOf(':') + 1;
      length = start && start + parseInt(String(message));
    } while (!length || message.length < length);
    return JSON.parse(String(message).replace(/^\d+:/, ''));
  };
  // It introduces itself.
  await read();
  return async (name, parameters = {}) => {
    const message = JSON.stringify([0, 0, name, parameters]);
    socket.write(`${Buffer.byteLength(message)}:${message}`);
    const [, , error, result] = await read();
    if (error) {
      throw new Error(`${error.error}: ${error.message}`);
    }
    return result?.value;
  };
}
