/*
 * Keeps the private files of each user and the files that the whole site shares. Listing, counting
 * and adding all go through placeOf, which turns a root into the place where its files lie, and
 * findFiles, which gathers them. Folders are not stored: listFolder derives them from the paths of
 * the files, and gives each a link that readLink understands when the app opens it. New files come
 * from a draft area and are added only after the checks on owner and space.
 */
import type { FileEntry } from '@contract/files';
import mime from 'mime';
import { z } from 'zod';
import type { Visitor } from '../course-access';
import { refuse } from '../failure';
import { owner, users } from '../file-access';
import { SITE_CONTEXT, fileRecord, storeFile, userContext } from '../files';
import { id, text } from '../functions/define';
import type { StoredFile } from '../records/files';
import { LENA, MARTA } from '../seed/course-plans';
import { drawIris, drawPond } from '../seed/pictures';
import { liesIn } from '../uploads';
import type { SiteFeature } from './feature';

type Root = 'my' | 'site';

const MEGABYTE = 1024 * 1024;
/** Of the space that a user has. Every site shares it. */
const NEARLY_ALL = new Uint8Array(9.9 * MEGABYTE);
/**
 * Shared by placeOf and seed, so that seeded files are found where listing looks for them.
 */
const SITE_FILES = { contextid: SITE_CONTEXT, component: 'site', area: 'files' };

const SCHOOL: Readonly<Record<string, string>> = {
  'Timetable.txt': 'Monday: biology, English\nTuesday: mathematics, history\nThursday: the pond. Bring boots.\n',
  'Forms/Trip to the coast.txt': 'I allow my child to come along to the coast.\n\nDate and signature:\n',
  'Forms/Lost library card.txt': 'Name:\nClass:\nLast seen:\n',
};

export const privateFilesFeature: SiteFeature = {
  functions: {
    core_file_get_files: {
      params: { root: z.enum(['my', 'site']).optional(), path: text.optional() },
      // A path wins over a root, because a link already names its root. With neither, the user's
      // own top folder is listed.
      answer({ root, path }, call) {
        const place = path === undefined ? { root: root ?? 'my', folder: '/' } : readLink(path);
        return { files: listFolder(call, place.root, place.folder) };
      },
    },

    core_file_get_summary: {
      params: {},
      answer(_args, call) {
        const files = findFiles(call, 'my');
        return { filecount: files.length, filesize: measure(files) };
      },
    },

    core_file_add_files: {
      params: { itemid: id },
      answer({ itemid }, call) {
        const { site, account } = call;
        // The draft must belong to the caller, since its number comes from outside.
        if (!site.records.drafts.some((draft) => draft.id === itemid && draft.userid === account.id)) {
          refuse('notfound', 'These files are gone. Please add them again.');
        }
        // All drafts of one user share context, component and area; only the itemid tells them
        // apart.
        const draft = { contextid: userContext(account.id), component: 'user', area: 'draft', itemid };
        const added = site.records.files.filter((file) => liesIn(file, draft));
        const own = findFiles(call, 'my');
        const { userquota } = site.settings;
        // Comes before the first file is stored, so that either all of them go in or none. A quota
        // of 0 means no limit, and files that fill it exactly still fit.
        if (userquota && measure(own) + measure(added) > userquota) {
          refuse('quotaexceeded', `There is no room for that: your files may take ${userquota / MEGABYTE} MB.`);
        }
        // Names that are taken in the top folder.
        const names = new Set(own.filter(({ filepath }) => filepath === '/').map(({ filename }) => filename));
        for (const file of added) {
          const filename = findFreeName(file.filename, names);
          // Without this, two added files of the same name would both get the same free name.
          names.add(filename);
          // The order of the spreads matters: the place and the new name must override what the
          // draft file says. The draft's own entry stays as it is, because this makes a new
          // object.
          storeFile(site, { ...file, ...placeOf(call, 'my'), itemid: 0, filename });
        }
        return { status: true };
      },
    },
  },

  files: { 'user/private': owner, 'site/files': users },

  seed({ files }) {
    // The type follows from the ending of the path, so each seeded name needs one that mime knows.
    const keep = (userid: number, path: string, content: string | Uint8Array<ArrayBuffer>) =>
      files.add(userContext(userid), 'user', 'private', path, mime.getType(path)!, content, 0);
    keep(LENA, 'Pond in April.svg', drawPond());
    keep(LENA, 'Ideas for my talk.txt', 'Why newts come back to the same pond.\nAsk the ranger!\n');
    keep(LENA, 'Drawings/Iris.svg', drawIris());
    keep(LENA, 'Drawings/Old/First pond.svg', drawPond());
    // The length 9.9 × 1,048,576 is no whole number; the array drops the fraction and holds
    // 10,380,902 bytes.
    keep(MARTA, 'Sounds of the pond.wav', NEARLY_ALL);
    for (const [path, content] of Object.entries(SCHOOL)) {
      files.add(SITE_CONTEXT, SITE_FILES.component, SITE_FILES.area, path, mime.getType(path)!, content, 0);
    }
    return {};
  },
};

/**
 * The account comes from the call and not from the parameters, so "my" cannot point to somebody
 * else.
 */
function placeOf({ account }: Visitor, root: Root): Pick<StoredFile, 'contextid' | 'component' | 'area'> {
  return root === 'my' ? { contextid: userContext(account.id), component: 'user', area: 'private' } : SITE_FILES;
}

function findFiles(visitor: Visitor, root: Root): StoredFile[] {
  return visitor.site.records.files.filter((file) => liesIn(file, placeOf(visitor, root)));
}

/** The folders first, each by its name. */
function listFolder(visitor: Visitor, root: Root, folder: string): FileEntry[] {
  const { contextid } = placeOf(visitor, root);
  // Takes in deeper folders too, as they are needed to find the names of subfolders. The folder
  // must end in a slash, or "/Draw" would also match "/Drawings/".
  const below = findFiles(visitor, root).filter(({ filepath }) => filepath.startsWith(folder));
  // A folder exists only while a file lies in or below it. The top one may be empty.
  if (!below.length && folder !== '/') {
    refuse('notfound', 'This folder is gone.');
  }
  // Keeps the first step below the folder: from "/", the path "/Drawings/Old/" gives "Drawings". A
  // file directly in the folder leaves an empty text, which becomes an empty list and vanishes in
  // flatMap. The set joins folders that several files share.
  const names = new Set(below.flatMap(({ filepath }) => filepath.slice(folder.length).split('/')[0] || []));
  const byName = (a: { filename: string }, b: { filename: string }) => a.filename.localeCompare(b.filename);
  const folders = [...names].map((filename) => ({
    filename,
    filepath: folder,
    fileurl: '',
    filesize: 0,
    timemodified: 0,
    mimetype: '',
    isdir: true,
    link: `${root}:${folder}${filename}/`,
    contextid,
  }));
  const files = below
    .filter(({ filepath }) => filepath === folder)
    .map((file) => ({ ...fileRecord(visitor.site, file), isdir: false, contextid }));
  return [...folders.sort(byName), ...files.sort(byName)];
}

/**
 * Reads what listFolder writes: "my:/Drawings/" gives the root my and the folder "/Drawings/".
 * Anything else is refused as a folder that is gone.
 */
function readLink(link: string): { root: Root; folder: string } {
  const [, root, folder] = /^(my|site):(\/.*)$/.exec(link) ?? refuse('notfound', 'This folder is gone.');
  return { root: root as Root, folder };
}

function measure(files: readonly StoredFile[]): number {
  return files.reduce((sum, { content }) => sum + content.length, 0);
}

/** No file takes the place of another one: "Pond.jpg" becomes "Pond (1).jpg". */
function findFreeName(filename: string, taken: ReadonlySet<string>): string {
  // The stem takes at least one character and the ending starts at the last dot: "a.tar.gz" splits
  // into "a.tar" and ".gz". A name such as ".profile" or "README" has no ending, so the number
  // goes at its end.
  const [, stem, ending] = /^(.+?)(\.[^.]*)?$/.exec(filename)!;
  let free = filename;
  // Counts on from the original stem, so a third "Pond.jpg" becomes "Pond (2).jpg" and not "Pond
  // (1) (1).jpg".
  for (let number = 1; taken.has(free); number++) {
    free = `${stem} (${number})${ending ?? ''}`;
  }
  return free;
}
