import type { UnixSeconds } from '@contract/common';

export interface LoggedCall {
  function?: string;
  /** For files, uploads, the token endpoint and pages, which are no functions. */
  address?: string;
  userid?: number;
  time: UnixSeconds;
  args?: object;
  /** What came back: a record, or the HTTP status. Missing when the connection broke. */
  answer?: unknown;
}

const MAXIMUM = 1000;
const SECRETS = new Set(['password', 'code', 'otp', 'token', 'privatetoken', 'passport', 'key', 'filekey']);
const KEY_IN_ADDRESS = /([?&]key=)[^&#"]+/g;

/** The last calls that the site received, without their secrets. */
export class CallLog {
  private calls: { readonly call: LoggedCall; answer?: () => unknown }[] = [];

  async follow(call: LoggedCall, work: () => Promise<Response>): Promise<Response> {
    const logged: (typeof this.calls)[number] = { call: withoutSecrets(call) as LoggedCall };
    this.calls = [...this.calls.slice(1 - MAXIMUM), logged];
    const response = await work();
    if (response.headers.get('content-type')?.startsWith('application/json')) {
      // Only who reads the log waits until a long answer is gone through.
      const text = await response.clone().text();
      logged.answer = () => withoutSecrets(JSON.parse(text));
    } else {
      logged.answer = () => response.status;
    }
    return response;
  }

  of(functionName?: string): readonly LoggedCall[] {
    return this.calls
      .filter(({ call }) => !functionName || call.function === functionName)
      .map(({ call, answer }) => ({ ...call, answer: answer?.() }));
  }

  clear(): void {
    this.calls = [];
  }
}

function withoutSecrets(value: unknown, name = ''): unknown {
  if (typeof value === 'string') {
    return SECRETS.has(name) ? '…' : value.replace(KEY_IN_ADDRESS, '$1…');
  }
  if (Array.isArray(value)) {
    return value.map((item) => withoutSecrets(item));
  }
  if (value && typeof value === 'object') {
    return Object.fromEntries(Object.entries(value).map(([key, inner]) => [key, withoutSecrets(inner, key)]));
  }
  return value;
}
