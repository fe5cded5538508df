/** Passes on what comes, and fails when that is more than `largest` bytes. */
export function limitSize(
  largest: number,
  createError: () => Error,
): TransformStream<Uint8Array<ArrayBuffer>, Uint8Array<ArrayBuffer>> {
  let size = 0;
  return new TransformStream({
    transform(part, controller) {
      size += part.length;
      if (size > largest) {
        throw createError();
      }
      controller.enqueue(part);
    },
  });
}
