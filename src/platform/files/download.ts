import { type FileRequest, fetchFile } from './fetch-file';
import { replaceFile } from './replace-file';

/** Milliseconds without a byte after which a connection counts as dead. */
const SILENCE = 60_000;
const PROGRESS_INTERVAL = 100;

export interface Downloaded {
  /** In bytes. */
  readonly size: number;
  /** What the server calls it; empty when it does not tell. */
  readonly type: string;
}

/**
 * Fetches a file to its place. The channel of that name hears the part that is here, from 0 to 1;
 * any message from there breaks the download off.
 */
export async function download(request: FileRequest, path: string, channelName: string): Promise<Downloaded> {
  const channel = new BroadcastChannel(channelName);
  const broken = new AbortController();
  channel.onmessage = () => broken.abort();
  const endLater = () =>
    setTimeout(() => broken.abort(new DOMException('The connection is silent', 'TimeoutError')), SILENCE);
  let silence = endLater();
  channel.postMessage(0);
  try {
    const { body, headers } = await fetchFile(request, broken.signal);
    const total = Number(headers.get('Content-Length'));
    let told = 0;
    const size = await replaceFile(path, body!, (size) => {
      clearTimeout(silence);
      silence = endLater();
      if (total && performance.now() - told > PROGRESS_INTERVAL) {
        told = performance.now();
        // What is packed for the way counts less than what arrives.
        channel.postMessage(Math.min(size / total, 1));
      }
    });
    return { size, type: headers.get('Content-Type')?.split(';')[0] ?? '' };
  } finally {
    clearTimeout(silence);
    channel.close();
  }
}
