import * as features from './features';
import { type MayRead, everyone, learners, owner, users } from './file-access';
import type { Account } from './records/accounts';
import type { StoredFile } from './records/files';
import type { SiteState } from './state';

/** Who may read the files of an area, besides those of descriptions. An area that is missing here is closed. */
const READERS: Readonly<Record<string, MayRead>> = {
  'core_admin/logo': everyone,
  'theme/slides': everyone,
  'user/icon': users,
  'user/draft': owner,
  'course/overviewfiles': users,
  ...Object.assign({}, ...Object.values(features).map(({ files }) => files)),
};

/** Users have uploaded them, and said what they are: no script in them acts on the site in the name of whoever opens them. */
const SANDBOX = 'sandbox allow-downloads allow-same-origin';
/** Browsers show it in no sandbox. */
const PDF = 'application/pdf';

/** Answers a file address for that user, or for somebody who is not signed in. */
export function serveFile(site: SiteState, address: URL, account?: Account, range?: string): Response {
  const file = findFile(site.records.files, address.pathname);
  if (!file) {
    return new Response('There is no such file.', { status: 404 });
  }
  const mayRead = file.area === 'intro' ? learners : READERS[`${file.component}/${file.area}`];
  if (!mayRead?.(account, file, site)) {
    return new Response('You may not open this file.', { status: 403 });
  }
  const { content, mimetype, timemodified } = file;
  const headers = {
    'content-type': mimetype,
    'accept-ranges': 'bytes',
    'last-modified': new Date(timemodified * 1000).toUTCString(),
    'x-content-type-options': 'nosniff',
    ...(mimetype !== PDF && { 'content-security-policy': SANDBOX }),
  };
  const part = range && readRange(range, content.length);
  if (!part) {
    return new Response(content, { headers: { ...headers, 'content-length': `${content.length}` } });
  }
  const [first, last] = part;
  if (first > last) {
    return new Response(null, { status: 416, headers: { 'content-range': `bytes */${content.length}` } });
  }
  return new Response(content.subarray(first, last + 1), {
    status: 206,
    headers: {
      ...headers,
      'content-length': `${last - first + 1}`,
      'content-range': `bytes ${first}-${last}/${content.length}`,
    },
  });
}

function findFile(files: readonly StoredFile[], pathname: string): StoredFile | undefined {
  const [, , contextid, component, area, item, ...path] = pathname.split('/').map(decode);
  return files.find(
    (file) =>
      contextid === `${file.contextid}` &&
      component === file.component &&
      area === file.area &&
      (file.itemid === undefined || item === `${file.itemid}`) &&
      `/${path.join('/')}` === file.filepath + file.filename,
  );
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part);
  } catch {
    return part;
  }
}

/** First and last byte; the first lies behind the last when the file has no such part. Several ranges: the whole file. */
function readRange(range: string, size: number): [number, number] | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(range) ?? [];
  if (!first && !last) {
    return undefined;
  }
  return first
    ? [Number(first), Math.min(Number(last || Infinity), size - 1)]
    : [Math.max(0, size - Number(last)), size - 1];
}
