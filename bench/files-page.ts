// Bundled for the browser: downloads a large file, and unpacks a package.
import '@angular/compiler';
import { createApplication } from '@angular/platform-browser';
import { FileStorage } from '@platform/files/file-storage';

async function start() {
  const { injector } = await createApplication();
  const files = injector.get(FileStorage);
  const time = async (work: () => Promise<unknown>) => {
    const began = performance.now();
    await work();
    return performance.now() - began;
  };
  return {
    download: async (address: string) => (await files.download({ address }, 'large')).size,

    /** How many times longer the files of the archive take than their bytes as one file. */
    async unpack(address: string): Promise<number> {
      await files.download({ address }, 'archive');
      // The first of both starts the workers.
      const size = await files.extract('archive', 'first');
      const bytes = new Blob([new Uint8Array(size)]);
      const one = await time(() => writeSimply(bytes));
      return (await time(() => files.extract('archive', 'package'))) / one;
    },
  };
}

/** As pages do without the app. */
async function writeSimply(bytes: Blob): Promise<void> {
  const folder = await navigator.storage.getDirectory();
  const file = await folder.getFileHandle('one', { create: true });
  await bytes.stream().pipeTo(await file.createWritable());
}

Object.assign(globalThis, { files: start() });
