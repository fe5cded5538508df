import { limitSize } from './limit-size';

export interface FileRequest {
  readonly address: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** A JSON record with this field is no file: it tells why there is none. */
  readonly errorField?: string;
  /**
   * In bytes, for what comes from anywhere: an answer that is larger, or that does not tell its size and so may never
   * end, is refused.
   */
  readonly largest?: number;
}

/** Names of the errors when a server gives something else: `code` is the status, or `message` the record. */
export const STATUS_ERROR = 'FileStatusError';
export const RECORD_ERROR = 'FileRecordError';
export const SIZE_ERROR = 'FileSizeError';

/** Bytes. Whatever is larger tells no error. */
const LARGEST_RECORD = 65_536;
/** Milliseconds that a file of limited size may take, so that none trickles in for good. */
const PATIENCE = 5 * 60_000;

/** Works like `fetch`, but fails unless the answer is the file. */
export async function fetchFile(request: FileRequest, signal?: AbortSignal): Promise<Response> {
  const { address, headers, errorField, largest } = request;
  const response = await fetch(address, {
    headers,
    signal: largest ? limitTime(signal) : signal,
    credentials: 'omit',
  });
  if (!response.ok) {
    throw Object.assign(new Error(`The server answered ${response.status}`), {
      name: STATUS_ERROR,
      code: response.status,
    });
  }
  if (largest) {
    return limitAnswer(response, largest);
  }
  const isRecord = response.headers.get('Content-Type')?.startsWith('application/json');
  if (!errorField || !isRecord || Number(response.headers.get('Content-Length')) > LARGEST_RECORD) {
    return response;
  }
  const content = await response.blob();
  const text = await content.text();
  if (hasField(text, errorField)) {
    throw Object.assign(new Error(text), { name: RECORD_ERROR });
  }
  return new Response(content, { headers: response.headers });
}

function limitTime(signal?: AbortSignal): AbortSignal {
  return AbortSignal.any([AbortSignal.timeout(PATIENCE), ...(signal ? [signal] : [])]);
}

function limitAnswer({ headers, body }: Response, largest: number): Response {
  const told = Number(headers.get('Content-Length') ?? NaN);
  if (!(told <= largest)) {
    void body?.cancel();
    throw createSizeError();
  }
  // What is packed for the way is larger than its server tells.
  return new Response(body?.pipeThrough(limitSize(largest, createSizeError)), { headers });
}

function createSizeError(): Error {
  return Object.assign(new Error('The file is too large, or does not tell its size'), { name: SIZE_ERROR });
}

function hasField(text: string, field: string): boolean {
  try {
    return Object.hasOwn(Object(JSON.parse(text)), field);
  } catch {
    return false;
  }
}
