import type { KeylessRequest } from '@platform/files/keyless-address';
import { isLocalFile } from '@platform/files/local-address';
import { createHeaders } from './file-headers';

const { clients } = self as unknown as ServiceWorkerGlobalScope;

/** Milliseconds in which a page of the app answers, also one that is busy. */
const PATIENCE = 10_000;
const MISSING = { status: 504 };

/** Answers a keyless address with the file of the site, for which a page of the app has the key. */
export async function answerSiteFile({ url, headers, signal }: Request): Promise<Response> {
  try {
    const range = headers.get('Range');
    const answer = await fetch(await askApp(url), {
      credentials: 'omit',
      headers: range ? { Range: range } : {},
      signal,
    });
    const { body, status, headers: given } = answer;
    const part = ['Accept-Ranges', ...(status === 206 ? ['Content-Length', 'Content-Range'] : [])];
    const kept = part.flatMap((name) => (given.has(name) ? [[name, given.get(name)!]] : []));
    const type = given.get('Content-Type') ?? 'application/octet-stream';
    return new Response(body, { status, headers: { ...createHeaders(type), ...Object.fromEntries(kept) } });
  } catch {
    return new Response(null, MISSING);
  }
}

async function askApp(keyless: string): Promise<string> {
  const windows = await clients.matchAll({ type: 'window' });
  const pages = windows.filter(({ url }) => !isLocalFile(url));
  const late = new Promise<never>((_, reject) => setTimeout(reject, PATIENCE));
  return Promise.race([late, ...pages.map((page) => ask(page, keyless))]);
}

/** A page that has not given the address away stays silent. */
function ask(page: Client, keyless: string): Promise<string> {
  return new Promise((resolve, reject) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = ({ data }) => (data ? resolve(data) : reject());
    page.postMessage({ keyless } satisfies KeylessRequest, [port2]);
  });
}
