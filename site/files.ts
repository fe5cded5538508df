import type { SiteFile } from '@contract/common';
import { mayOpen } from './course-access';
import type { Account } from './records/accounts';
import type { StoredFile } from './records/files';
import type { SiteState } from './state';

export const SITE_CONTEXT = 1;

const ROOT = '/pluginfile.php';

type MayRead = (account: Account | undefined, file: StoredFile, site: SiteState) => boolean;
const everyone: MayRead = () => true;
const users: MayRead = (account) => account !== undefined;
const owner: MayRead = (account, file) => account !== undefined && file.contextid === userContext(account.id);
/** Those who may open the activity. */
const learners: MayRead = (account, { contextid }, site) => {
  const module = site.records.modules.find(({ id }) => moduleContext(id) === contextid);
  return account !== undefined && module !== undefined && mayOpen({ site, account }, module);
};

/** Who may read the files of an area. An area that is missing here is closed. */
const READERS: Readonly<Record<string, MayRead>> = {
  'core_admin/logo': everyone,
  'user/icon': users,
  'user/draft': owner,
  'course/overviewfiles': users,
  'mod_label/intro': learners,
  'mod_page/content': learners,
};

export function userContext(userid: number): number {
  return 10_000 + userid;
}

export function courseContext(courseid: number): number {
  return 20_000 + courseid;
}

export function moduleContext(moduleid: number): number {
  return 30_000 + moduleid;
}

export function fileAddress(siteAddress: string, file: StoredFile): string {
  const { contextid, component, area, itemid = file.timemodified, filepath, filename } = file;
  const path = `${ROOT}/${contextid}/${component}/${area}/${itemid}${filepath}${filename}`;
  return siteAddress + path.split('/').map(encodeURIComponent).join('/');
}

/** A file takes the place of the one at the same path. */
export function storeFile({ records }: SiteState, file: StoredFile): void {
  const place = ({ contextid, component, area, itemid, filepath, filename }: StoredFile) =>
    [contextid, component, area, itemid, filepath, filename].join('/');
  const index = records.files.findIndex((other) => place(other) === place(file));
  records.files.splice(index < 0 ? records.files.length : index, 1, file);
}

export function fileRecord({ address }: SiteState, file: StoredFile): SiteFile {
  const { filename, filepath, timemodified, mimetype, content } = file;
  return { filename, filepath, fileurl: fileAddress(address, file), filesize: content.length, timemodified, mimetype };
}

/** Answers a file address for that user, or for somebody who is not signed in. */
export function serveFile(site: SiteState, address: URL, account?: Account, range?: string): Response {
  const file = findFile(site.records.files, address.pathname);
  if (!file) {
    return new Response('There is no such file.', { status: 404 });
  }
  if (!READERS[`${file.component}/${file.area}`]?.(account, file, site)) {
    return new Response('You may not open this file.', { status: 403 });
  }
  const { content, mimetype } = file;
  const headers = { 'content-type': mimetype, 'accept-ranges': 'bytes', 'x-content-type-options': 'nosniff' };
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
