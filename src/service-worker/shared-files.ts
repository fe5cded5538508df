import { cleanFileName } from '@core/services/file-names';
import { TEMPORARY, openFile, openFolder, splitPath } from '@platform/files/folders';
import { HANDED_OVER, INBOX, inboxOf, mayWait } from '@platform/files/inbox';
import { readFolder } from '@platform/files/read-folder';
import { SESSION } from '@platform/files/session';

/**
 * Puts the files that another app hands over into the inbox, and leads to the app, which asks what becomes of them. Nothing
 * tells for sure whether they came from a web page instead.
 */
export async function receiveFiles(request: Request): Promise<Response> {
  const outcome = await keepFiles(request).then(
    () => 'all',
    () => 'some',
  );
  // After a reload the browser would send the files again.
  return Response.redirect(`/open?${HANDED_OVER}=${outcome}`, 303);
}

async function keepFiles(request: Request): Promise<void> {
  const files = (await request.formData()).getAll('files').filter((part) => part instanceof File);
  // What comes side by side shares the room.
  await navigator.locks.request(INBOX, async () => {
    const inbox = inboxOf(await findOpenAccount());
    const waiting = [...(await readFolder(inbox, /^/)).values()];
    const time = Date.now();
    for (const [index, file] of files.entries()) {
      waiting.push(file);
      if (!mayWait(waiting)) {
        throw new Error('The inbox is full');
      }
      await keepFile(file, inbox, `${time}-${String(index).padStart(4, '0')}`);
    }
  });
}

/** Empty when nobody is signed in. */
async function findOpenAccount(): Promise<string> {
  try {
    const session = await (await openFile(SESSION)).getFile();
    const { id, loggedOut }: { id: string; loggedOut: number } = JSON.parse(await session.text());
    return loggedOut ? '' : id;
  } catch {
    return '';
  }
}

/** It gets into the inbox when it is whole. */
async function keepFile(file: File, inbox: string, place: string): Promise<void> {
  const unfinished = await openFile(`${TEMPORARY}/received/${place}`, { create: true });
  await file.stream().pipeTo(await unfinished.createWritable());
  await unfinished.move(await openFolder([...splitPath(inbox), place], { create: true }), cleanFileName(file.name));
}
