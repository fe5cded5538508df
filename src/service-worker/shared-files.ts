import { cleanFileName } from '@core/services/file-names';
import { TEMPORARY, openFile, openFolder } from '@platform/files/folders';
import { HANDED_OVER, INBOX } from '@platform/files/inbox';

/** Puts the files that another app hands over into the inbox, and leads to the app, which asks what becomes of them. */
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
  const time = Date.now();
  for (const [index, file] of files.entries()) {
    await keepFile(file, `${time}-${String(index).padStart(4, '0')}`);
  }
}

/** It gets into the inbox when it is whole. */
async function keepFile(file: File, place: string): Promise<void> {
  const unfinished = await openFile(`${TEMPORARY}/received/${place}`, { create: true });
  await file.stream().pipeTo(await unfinished.createWritable());
  await unfinished.move(await openFolder([INBOX, place], { create: true }), cleanFileName(file.name));
}
