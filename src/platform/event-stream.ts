const EVENT_END = '\n\n';
const DATA = 'data:';

/**
 * Hands over each event that a server sends, until the connection ends. Browsers have a reader of their own, which can
 * send no headers.
 */
export async function readEventStream(
  address: string,
  headers: Readonly<Record<string, string>>,
  receive: (event: unknown) => void,
  signal: AbortSignal,
): Promise<void> {
  const { ok, status, body } = await fetch(address, { headers, signal, priority: 'low' });
  if (!ok || !body) {
    throw new Error(`The event stream answered with ${status}`);
  }
  let rest = '';
  for await (const part of readTexts(body)) {
    const events = (rest + part).split(EVENT_END);
    rest = events.pop()!;
    events.filter((event) => event.startsWith(DATA)).forEach((event) => receive(JSON.parse(event.slice(DATA.length))));
  }
}

/** Not every browser lets a loop read the stream itself. */
async function* readTexts(body: ReadableStream<Uint8Array>): AsyncGenerator<string> {
  const decoder = new TextDecoder();
  const reader = body.getReader();
  for (let part = await reader.read(); !part.done; part = await reader.read()) {
    yield decoder.decode(part.value, { stream: true });
  }
}
