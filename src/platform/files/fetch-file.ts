import { limitSize } from './limit-size';

export interface FileRequest {
  readonly address: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** For files of a site. When it gives none, a JSON record with this field tells why. */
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

/** What people write, draw, film and pack. A site that answers with something else there has told in it what is wrong. */
const NO_ANSWER =
  /\.(pdf|rtf|txt|csv|(doc|xls|ppt)x?|od[pst]|png|jpe?g|gif|webp|svg|mp[34]|m4a|og[agv]|wav|webm|mov|zip)$/i;
const ANSWER = /^(text\/html|application\/json)/;
/** The status that such an answer should have. */
const BROKEN = 500;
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
    throw await readFailure(response, errorField);
  }
  if (largest) {
    return limitAnswer(response, largest);
  }
  const type = response.headers.get('Content-Type') ?? '';
  if (errorField && ANSWER.test(type) && NO_ANSWER.test(new URL(address).pathname)) {
    throw createStatusError(BROKEN);
  }
  // Whatever it says: users write files of any kind, also such as read like an error of the site.
  return response;
}

async function readFailure(response: Response, errorField?: string): Promise<Error> {
  const { status: code, headers } = response;
  const text = errorField && headers.get('Content-Type')?.startsWith('application/json') ? await response.text() : '';
  return errorField && hasField(text, errorField)
    ? Object.assign(new Error(text), { name: RECORD_ERROR, code })
    : createStatusError(code);
}

function createStatusError(code: number): Error {
  return Object.assign(new Error(`The server answered ${code}`), { name: STATUS_ERROR, code });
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
