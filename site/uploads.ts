/*
 * Brings files into a site in two steps. `storeUpload` checks what a user sends and keeps it in a
 * numbered draft area; `saveDraft` later looks up that area, holds its files against the limits of
 * their destination and replaces what lay there. Both change the records of the site in place, and
 * both refuse before they touch any file record.
 */
import type { UploadAnswer } from '@contract/common';
import { refuse } from './failure';
import { fileRecord, storeFile, userContext } from './files';
import type { Account } from './records/accounts';
import type { StoredFile } from './records/files';
import type { SiteState } from './state';

const MEGABYTE = 1024 * 1024;

export interface UploadedFile {
  readonly name: string;
  readonly type: string;
  readonly content: Uint8Array<ArrayBuffer>;
}

/** Adds files to a draft area of the user; 0 makes a new one. All of them are stored, or none. */
export function storeUpload(
  site: SiteState,
  account: Account,
  itemid: number,
  uploaded: readonly UploadedFile[],
): UploadAnswer {
  if (!site.settings.canuploadfiles) {
    refuse('nopermission', 'This site takes no files.');
  }
  // The checks run before `addDraft`, so a refused file leaves no new empty area behind.
  uploaded.forEach((file) => checkUpload(site, file));
  const draft = itemid ? findDraft(site, account, itemid) : addDraft(site, account);
  const stored = uploaded.map(({ name, type, content }) => ({
    contextid: userContext(account.id),
    component: 'user',
    area: 'draft',
    itemid: draft,
    filepath: '/',
    filename: lastPart(name),
    mimetype: type,
    timemodified: site.now(),
    content,
  }));
  stored.forEach((file) => storeFile(site, file));
  return { itemid: draft, files: stored.map((file) => fileRecord(site, file)) };
}

/** Makes the files of an item exactly those of the user's draft area. */
export function saveDraft(
  site: SiteState,
  account: Account,
  itemid: number,
  place: Pick<StoredFile, 'contextid' | 'component' | 'area' | 'itemid'>,
  limits: { readonly files: number; readonly bytes: number; readonly types?: readonly string[] },
): void {
  const { records } = site;
  const draft = {
    contextid: userContext(account.id),
    component: 'user',
    area: 'draft',
    itemid: findDraft(site, account, itemid),
  };
  const files = records.files.filter((file) => liesIn(file, draft));
  if (files.length > limits.files) {
    refuse('filerefused', `At most ${limits.files} files can be attached here.`);
  }
  // A limit of 0 bytes means no limit. With 1000, a file of 1000 bytes passes and one of 1001 is
  // refused.
  const large = files.find(({ content }) => limits.bytes > 0 && content.length > limits.bytes);
  if (large) {
    refuse('filerefused', `“${large.filename}” is too large to be attached here.`);
  }
  const { types = [] } = limits;
  // Only the file name is lowered, so the types have to be lower case: “A.PDF” matches “.pdf”.
  // Without types the first file counts as wrong here, which is why the next condition asks for
  // their number, too.
  const wrong = files.find(({ filename }) => !types.some((type) => filename.toLowerCase().endsWith(type)));
  if (types.length && wrong) {
    refuse('filerefused', `“${wrong.filename}” is of another type. These can be attached here: ${types.join(', ')}.`);
  }
  // An empty draft gets here as well and clears the place.
  records.files = records.files.filter((file) => !liesIn(file, place));
  // These are new records, and the draft keeps its own. `place` comes last in the spread, as it
  // has to override the draft's position.
  records.files.push(...files.map((file) => ({ ...file, ...place })));
}

/**
 * Compares just the fields that `place` names; an empty one matches every file.
 */
export function liesIn(file: StoredFile, place: Partial<StoredFile>): boolean {
  return (Object.keys(place) as (keyof StoredFile)[]).every((name) => file[name] === place[name]);
}

function checkUpload({ settings }: SiteState, { name, content }: UploadedFile): void {
  const filename = lastPart(name);
  if (content.length > settings.maxupload) {
    // Two digits are enough for the message. `Number` undoes the exponent: 100 becomes “1.0e+2”
    // and then 100 again.
    const limit = Number((settings.maxupload / MEGABYTE).toPrecision(2));
    refuse('filerefused', `“${filename}” is too large. The site takes files of up to ${limit} MB.`);
  }
  if (settings.refusedfiles.some((ending) => filename.toLowerCase().endsWith(ending))) {
    refuse('filerefused', `“${filename}” is a program. The site takes no programs.`);
  }
}

/** What comes before it is the folder on the user's device. */
function lastPart(name: string): string {
  // “C:\docs\a.txt” gives “a.txt”. A name that ends in a slash leaves an empty part and becomes
  // “file”.
  return name.split(/[/\\]/).at(-1) || 'file';
}

function findDraft({ records }: SiteState, { id }: Account, itemid: number): number {
  // The number alone is not enough: the area of another user counts as gone.
  const draft = records.drafts.find((area) => area.id === itemid && area.userid === id);
  return draft?.id ?? refuse('notfound', 'These files are gone. Please add them again.');
}

/** Numbers are never used again: an empty area is one, too. */
function addDraft({ records }: SiteState, { id: userid }: Account): number {
  // Areas are appended in rising order, so the last has the highest number. The first gets 1,
  // which leaves 0 free to ask for a new one.
  const id = (records.drafts.at(-1)?.id ?? 0) + 1;
  records.drafts.push({ id, userid });
  return id;
}
