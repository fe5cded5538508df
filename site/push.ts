import type { Device } from './records/notifications';

export interface PushMessage {
  readonly title: string;
  readonly message: string;
  /** 1 for what is new on the site, 0 for a private message. */
  readonly notif: 0 | 1;
}

interface Listener {
  /** With which it listens. */
  readonly token: string;
  send(event: string): void;
  end(): void;
}

/** The devices that listen, and what waits for those that do not. */
export class PushLane {
  private readonly listeners = new Map<number, Set<Listener>>();
  private readonly waiting = new Map<number, string[]>();

  send({ id }: Device, event: object): void {
    const text = `data: ${JSON.stringify(event)}\n\n`;
    const listeners = this.listeners.get(id);
    if (listeners?.size) {
      listeners.forEach((listener) => listener.send(text));
    } else {
      this.waiting.set(id, [...(this.waiting.get(id) ?? []), text]);
    }
  }

  /** An event stream for as long as the device wants it and its token lives. */
  listen({ id }: Device, token: string): ReadableStream<Uint8Array> {
    const encoder = new TextEncoder();
    const listeners = this.listeners.get(id) ?? new Set();
    this.listeners.set(id, listeners);
    let listener: Listener;
    return new ReadableStream({
      start: (controller) => {
        const send = (event: string) => controller.enqueue(encoder.encode(event));
        listener = { token, send, end: () => controller.close() };
        // Browsers hand the answer over with its first bytes.
        send(':\n\n');
        this.waiting.get(id)?.forEach(send);
        this.waiting.delete(id);
        listeners.add(listener);
      },
      cancel: () => void listeners.delete(listener),
    });
  }

  hangUp(token: string): void {
    for (const listeners of this.listeners.values()) {
      for (const listener of [...listeners].filter((own) => own.token === token)) {
        listeners.delete(listener);
        listener.end();
      }
    }
  }
}
