import { spawn } from 'node:child_process';
import { delimiter, resolve } from 'node:path';

const PATH = [resolve('node_modules/.bin'), process.env.PATH].join(delimiter);

/** Starts a command, the project's own tools included. */
export function start(command, args, options = {}) {
  return spawn(command, args, { stdio: 'inherit', ...options, env: { ...process.env, ...options.env, PATH } });
}

/** Runs a command to its end; fails when it does, with what it printed if `quiet`. */
export function run(command, args, { quiet = false, ...options } = {}) {
  return new Promise((done, fail) => {
    const child = start(command, args, { ...options, ...(quiet && { stdio: ['ignore', 'pipe', 'pipe'] }) });
    let printed = '';
    child.stdout?.on('data', (data) => (printed += data));
    child.stderr?.on('data', (data) => (printed += data));
    child.on('error', fail);
    child.on('close', (code) =>
      code === 0 ? done(printed) : fail(new Error(`${command} ${args.join(' ')} ended with ${code}\n${printed}`)),
    );
  });
}
