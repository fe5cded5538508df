const FIRST_PAUSE = 1000;

/** Tells when something that the network prevented is worth another try. */
export class NetworkReturn {
  private pause = FIRST_PAUSE;

  /** In milliseconds. */
  constructor(private readonly longestPause = 15_000) {}

  /**
   * Resolves when the device gets a network, or after a while that grows from call to call: browsers call a network
   * that leads nowhere one, too. Never resolves once `signal` is aborted.
   */
  wait(signal?: AbortSignal): Promise<void> {
    return new Promise((resolve) => {
      const done = new AbortController();
      const tryAgain = (pause: number) => {
        done.abort();
        this.pause = Math.min(pause, this.longestPause);
        resolve();
      };
      const timer = setTimeout(() => tryAgain(this.pause * 2), this.pause);
      done.signal.addEventListener('abort', () => clearTimeout(timer));
      signal?.addEventListener('abort', () => done.abort(), { signal: done.signal });
      addEventListener('online', () => tryAgain(FIRST_PAUSE), { signal: done.signal });
    });
  }
}
