/** Tells whether there were more calls than allowed within a second. */
export function limit(most: number): () => boolean {
  let since = 0;
  let count = 0;
  return () => {
    const now = performance.now();
    if (now - since > 1000) {
      since = now;
      count = 0;
    }
    return ++count > most;
  };
}
