import { CoreConstants } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import type { CoreSend } from '@core/sites/site-client.service';

export interface CoreSendOptions {
  /** Gets the bytes that are sent. */
  readonly onProgress?: (sent: number) => void;
  /** Ends the sending, which then fails with a `CoreError` of the kind "cancelled". */
  readonly signal?: AbortSignal;
}

/** Sends in place of `fetch`, which does not tell how far it is. A large file may take its time, but not stand still. */
export function sendWithProgress({ onProgress, signal }: CoreSendOptions): CoreSend {
  return (address, { method = 'GET', body, headers }) =>
    new Promise((resolve, reject) => {
      const request = new XMLHttpRequest();
      const fail = (error: Error) => {
        reject(error);
        request.abort();
      };
      let timer: ReturnType<typeof setTimeout>;
      const wait = () => {
        clearTimeout(timer);
        timer = setTimeout(() => fail(new DOMException('Nothing happened', 'TimeoutError')), CoreConstants.WS_TIMEOUT);
      };
      const cancel = () => fail(new CoreError('cancelled', ''));

      request.open(method, address);
      new Headers(headers).forEach((value, name) => request.setRequestHeader(name, value));
      request.upload.addEventListener('progress', ({ loaded }) => {
        wait();
        onProgress?.(loaded);
      });
      request.addEventListener('load', () =>
        resolve(new Response(request.response || null, { status: request.status })),
      );
      request.addEventListener('error', () => reject(new TypeError('The site was not reached')));
      request.addEventListener('loadend', () => {
        clearTimeout(timer);
        signal?.removeEventListener('abort', cancel);
      });
      signal?.addEventListener('abort', cancel);
      wait();
      request.send(body as XMLHttpRequestBodyInit);
      if (signal?.aborted) {
        cancel();
      }
    });
}
