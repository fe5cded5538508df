import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import type { Start } from './launch';

/** The browser and its driver, which end together. */
export class Programs {
  private running: ChildProcess[] = [];

  readonly start: Start = (command, args, env) => {
    const program = spawn(command, args, {
      // Ends with all that it starts itself.
      detached: true,
      stdio: ['ignore', 'pipe', 'ignore'],
      env: { ...process.env, ...env },
    });
    program.stdout.resume();
    this.running.push(program);
    return program;
  };

  end(): void {
    spawnSync('kill', ['-KILL', '--', ...this.running.map(({ pid }) => `-${pid}`)]);
    this.running = [];
  }
}
