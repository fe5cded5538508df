/**
 * Runs in workers: WebKitGTK up to 2.54 lacks the synchronous file handles that Safari has. These hold the file in memory,
 * and what the worker answers waits until it is written.
 */
export function addSyncHandles() {
  const { move } = FileSystemFileHandle.prototype;
  const { removeEntry } = FileSystemDirectoryHandle.prototype;
  const postMessage = self.postMessage.bind(self);
  let written = Promise.resolve();

  const write = async (file, content) => {
    const stream = await file.createWritable();
    await stream.write(content);
    await stream.close();
  };

  class SyncHandle {
    constructor(file, bytes) {
      this.file = file;
      this.bytes = bytes;
      this.size = bytes.length;
    }

    getSize() {
      return this.size;
    }

    read(target, { at }) {
      const part = this.bytes.subarray(at, Math.min(this.size, at + target.length));
      target.set(part);
      return part.length;
    }

    write(source, { at }) {
      this.truncate(Math.max(this.size, at + source.length));
      this.bytes.set(source, at);
      return source.length;
    }

    truncate(size) {
      if (size > this.bytes.length) {
        const { bytes } = this;
        this.bytes = new Uint8Array(2 * size);
        this.bytes.set(bytes);
      }
      this.bytes.fill(0, size);
      this.size = size;
    }

    flush() {
      const content = this.bytes.slice(0, this.size);
      written = written.then(() => write(this.file, content));
    }

    close() {
      this.flush();
    }
  }

  FileSystemFileHandle.prototype.createSyncAccessHandle = async function () {
    await written;
    return new SyncHandle(this, new Uint8Array(await (await this.getFile()).arrayBuffer()));
  };
  FileSystemFileHandle.prototype.move = async function (...target) {
    await written;
    return move.apply(this, target);
  };
  FileSystemDirectoryHandle.prototype.removeEntry = async function (...entry) {
    await written;
    return removeEntry.apply(this, entry);
  };
  self.postMessage = (message) => void written.then(() => postMessage(message));
}
