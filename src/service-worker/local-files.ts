import { TEMPORARY, openFile } from '@platform/files/folders';
import { INBOX } from '@platform/files/inbox';
import { readKeylessAddress } from '@platform/files/keyless-address';
import { toLocalPath } from '@platform/files/local-address';
import { LOGGED_OUT } from '@platform/files/session';
import { createHeaders } from './file-headers';
import { answerSiteFile } from './site-files';

/** Beside them lies what the app keeps for itself, such as its databases. */
const USERS_FILE = new RegExp(`^(sites/[^/]+|${INBOX}|${TEMPORARY})/.`);

/** Answers the address of a user's file, here or at the site. */
export async function answerFile(request: Request): Promise<Response> {
  const path = toLocalPath(request.url);
  if (!USERS_FILE.test(path) || (request.mode === 'navigate' && (await isLocked(path)))) {
    return answerMissing();
  }
  return readKeylessAddress(request.url) ? answerSiteFile(request) : answerStoredFile(path, request.headers);
}

function answerMissing(): Response {
  return new Response('There is no such file on this device.', { status: 404 });
}

async function answerStoredFile(path: string, headers: Headers): Promise<Response> {
  const file = await findFile(path);
  if (!file) {
    return answerMissing();
  }
  // The browser knows the type by the file's name.
  const common = { ...createHeaders(file.type || 'application/octet-stream'), 'Accept-Ranges': 'bytes' };
  const range = readRange(headers.get('Range'), file.size);
  if (!range) {
    return new Response(file, { headers: { ...common, 'Content-Length': String(file.size) } });
  }
  const [first, last] = range;
  if (first > last) {
    return new Response(null, { status: 416, headers: { 'Content-Range': `bytes */${file.size}` } });
  }
  return new Response(file.slice(first, last + 1), {
    status: 206,
    headers: {
      ...common,
      'Content-Length': String(last - first + 1),
      'Content-Range': `bytes ${first}-${last}/${file.size}`,
    },
  });
}

/** Whoever uses the browser next finds in its history what was open, and may not know the password of that account. */
async function isLocked(path: string): Promise<boolean> {
  const ids: readonly string[] = JSON.parse((await (await findFile(LOGGED_OUT))?.text()) ?? '[]');
  return ids.some((id) => path.startsWith(`sites/${id}/`));
}

/** Whatever goes wrong, nothing is found. */
async function findFile(path: string): Promise<File | undefined> {
  try {
    return await (await openFile(path)).getFile();
  } catch {
    return undefined;
  }
}

/** First and last byte; the first lies behind the last when the file has no such part. Nothing: the whole file. */
function readRange(range: string | null, size: number): [number, number] | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(range ?? '') ?? [];
  if (!first && !last) {
    return undefined;
  }
  return first
    ? [Number(first), Math.min(Number(last || Infinity), size - 1)]
    : [Math.max(0, size - Number(last)), size - 1];
}
