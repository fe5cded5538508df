import { spawn } from 'node:child_process';
import { delimiter, resolve } from 'node:path';

const PATH = [resolve('node_modules/.bin'), process.env.PATH].join(delimiter);
/** Letters that tell why a command failed. One that prints without an end would fill the memory. */
const MOST_KEPT = 200_000;

/** Starts a command, the project's own tools included. */
export function start(command, args, options = {}) {
  return spawn(command, args, { stdio: 'inherit', ...options, env: { ...process.env, ...options.env, PATH } });
}

/**
 * Runs a command to its end; fails when it does, with the last that it printed if `quiet`. One that speaks while it works
 * is ended when it was silent for the milliseconds of `patience`.
 */
export function run(command, args, { quiet = false, patience, ...options } = {}) {
  return new Promise((done, fail) => {
    const child = start(command, args, { ...options, ...(quiet && { stdio: ['ignore', 'pipe', 'pipe'] }) });
    let printed = '';
    let silence;
    const explain = (end) => new Error(`${command} ${args.join(' ')} ${end}\n${printed}`);
    const giveUp = () => {
      child.kill('SIGKILL');
      fail(explain('stood still'));
    };
    const hear = (data) => {
      printed = (printed + data).slice(-MOST_KEPT);
      clearTimeout(silence);
      silence = patience && setTimeout(giveUp, patience);
    };
    child.stdout?.on('data', hear);
    child.stderr?.on('data', hear);
    child.on('error', fail);
    child.on('close', (code) => {
      clearTimeout(silence);
      return code === 0 ? done(printed) : fail(explain(`ended with ${code}`));
    });
  });
}
