const PROGRESS_INTERVAL = 100;

/**
 * The worker's end of something that takes long. Who asked for it hears the part that is done, from 0 to 1; any message
 * from there stops it.
 */
export class JobChannel {
  readonly stopped = new AbortController();
  private readonly channel: BroadcastChannel;
  private told = 0;

  constructor(name: string) {
    this.channel = new BroadcastChannel(name);
    this.channel.onmessage = () => this.stopped.abort();
    this.channel.postMessage(0);
  }

  report(part: number): void {
    if (performance.now() - this.told > PROGRESS_INTERVAL) {
      this.told = performance.now();
      this.channel.postMessage(part);
    }
  }

  close(): void {
    this.channel.close();
  }
}
