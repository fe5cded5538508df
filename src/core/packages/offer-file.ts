/** So many bytes at a time. */
const PIECE = 2 ** 20;

/**
 * Tells the size of the file, and answers each place in it with the bytes that follow. Not every browser lets a service
 * worker read the file itself.
 */
export function offerFile(file: Blob, port: MessagePort): void {
  let isReading = false;
  port.onmessage = async ({ data }) => {
    if (isReading) {
      // The service worker waits for its answers: this is a script of the package.
      port.close();
      return;
    }
    isReading = true;
    const start = Number(data);
    const piece = await file
      .slice(start, start + PIECE)
      .arrayBuffer()
      .catch(() => undefined);
    isReading = false;
    port.postMessage(piece, piece ? [piece] : []);
  };
  port.postMessage(file.size);
}
