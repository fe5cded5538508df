import { spawn } from 'node:child_process';
import { delimiter, resolve } from 'node:path';

const PATH = [resolve('node_modules/.bin'), process.env.PATH].join(delimiter);
/** Letters that tell why a command failed. One that prints without an end would fill the memory. */
const MOST_KEPT = 200_000;
/** Milliseconds without a word after which a command stands still. The slowest build says nothing for less. */
const PATIENCE = 10 * 60_000;

/** Starts a command, the project's own tools included. */
export function start(command, args, options = {}) {
  return spawn(command, args, { stdio: 'inherit', ...options, env: { ...process.env, ...options.env, PATH } });
}

/** Runs a command to its end; fails when it does or stands still, with the last that it printed if `quiet`. */
export function run(command, args, { quiet = false, patience = PATIENCE, ...options } = {}) {
  return new Promise((done, fail) => {
    const child = start(command, args, { ...options, ...(quiet && { stdio: ['ignore', 'pipe', 'pipe'] }) });
    let printed = '';
    const explain = (end) => new Error(`${command} ${args.join(' ')} ${end}\n${printed}`);
    const giveUp = () => {
      child.kill('SIGKILL');
      fail(explain('stood still'));
    };
    let timer = quiet && setTimeout(giveUp, patience);
    const hear = (data) => {
      printed = (printed + data).slice(-MOST_KEPT);
      clearTimeout(timer);
      timer = setTimeout(giveUp, patience);
    };
    child.stdout?.on('data', hear);
    child.stderr?.on('data', hear);
    child.on('error', fail);
    child.on('close', (code) => {
      clearTimeout(timer);
      return code === 0 ? done(printed) : fail(explain(`ended with ${code}`));
    });
  });
}
