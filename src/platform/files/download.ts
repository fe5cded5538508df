import { type FileRequest, fetchFile } from './fetch-file';
import { JobChannel } from './job-channel';
import { replaceFile } from './replace-file';

/** Milliseconds without a byte after which a connection counts as dead. */
const SILENCE = 60_000;

export interface Downloaded {
  /** In bytes. */
  readonly size: number;
  /** What the server calls it; empty when it does not tell. */
  readonly type: string;
}

/** Fetches a file to its place. */
export async function download(request: FileRequest, path: string, channelName: string): Promise<Downloaded> {
  const job = new JobChannel(channelName);
  const endLater = () =>
    setTimeout(() => job.stopped.abort(new DOMException('The connection is silent', 'TimeoutError')), SILENCE);
  let silence = endLater();
  try {
    const { body, headers } = await fetchFile(request, job.stopped.signal);
    const total = Number(headers.get('Content-Length'));
    const size = await replaceFile(path, body!, (size) => {
      clearTimeout(silence);
      silence = endLater();
      if (total) {
        // What is packed for the way counts less than what arrives.
        job.report(Math.min(size / total, 1));
      }
    });
    return { size, type: headers.get('Content-Type')?.split(';')[0] ?? '' };
  } finally {
    clearTimeout(silence);
    job.close();
  }
}
