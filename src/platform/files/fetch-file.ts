export interface FileRequest {
  readonly address: string;
  readonly headers?: Readonly<Record<string, string>>;
  /** A JSON record with this field is no file: it tells why there is none. */
  readonly errorField?: string;
}

/** Names of the errors when a server gives something else: `code` is the status, or `message` the record. */
export const STATUS_ERROR = 'FileStatusError';
export const RECORD_ERROR = 'FileRecordError';

/** Bytes. Whatever is larger tells no error. */
const LARGEST_RECORD = 65_536;

/** Works like `fetch`, but fails unless the answer is the file. */
export async function fetchFile(request: FileRequest, signal?: AbortSignal): Promise<Response> {
  const { address, headers, errorField } = request;
  const response = await fetch(address, { headers, signal, credentials: 'omit' });
  if (!response.ok) {
    throw Object.assign(new Error(`The server answered ${response.status}`), {
      name: STATUS_ERROR,
      code: response.status,
    });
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

function hasField(text: string, field: string): boolean {
  try {
    return Object.hasOwn(Object(JSON.parse(text)), field);
  } catch {
    return false;
  }
}
