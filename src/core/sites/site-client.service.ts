import { Injectable, inject } from '@angular/core';
import type { SiteError, SiteErrorKind, UploadAnswer } from '@contract/common';
import type {
  OpenAnswer,
  OpenArgs,
  OpenFunctionName,
  SiteAnswer,
  SiteArgs,
  SiteFunctionName,
} from '@contract/functions';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreConstants } from '@core/services/constants';
import { CoreError } from '@core/services/error';
import { escapeHtml } from '@core/services/escape-html';
import { Network } from '@platform/network';
import { readAnswer } from './read-answer';
import { QUESTION, completeAnswer } from './site-answers';

export interface CoreTokenAnswer {
  token?: string;
  privatetoken?: string;
  error?: string;
  errorcode?: string;
}

/** Works like `fetch`. */
export type CoreSend = (address: string, request: RequestInit) => Promise<Response>;

const KINDS: readonly SiteErrorKind[] = ['refused', 'session', 'policy', 'maintenance', 'notoffered'];
/** What the names of the errors of `fetch` mean. Any other one: the site could not be reached. */
const REASONS: Readonly<Record<string, string>> = {
  TimeoutError: 'core.sitenoanswer',
  SyntaxError: 'core.nolearningsite',
};

const CONNECTION_LOST = 'connectionlost';
/** The site would make another thing of them. All others say how something is to be, which may have changed meanwhile. */
const MAKES = /auth_|_(start|submit)_/;

/** Answers as they came. */
const texts = new WeakMap<object, string>();
/** The header "Date" of answers. */
const dates = new WeakMap<object, string | null>();

interface Call {
  readonly function: SiteFunctionName | OpenFunctionName;
  readonly args: object;
  /** The site does each id once, and answers the same call again as it did at first. */
  readonly callid?: string;
}

/** Sends calls to a site and turns what went wrong into a `CoreError`. Knows neither accounts nor caches. */
@Injectable({ providedIn: 'root' })
export class CoreSiteClient {
  private readonly network = inject(Network);
  private readonly lang = inject(CoreLangProvider);
  /** The last call of each function that makes something, unless it got an answer. Tried again it is the same work. */
  private readonly unanswered = new Map<string, { readonly content: string; readonly callid: string }>();

  call<Name extends SiteFunctionName>(
    siteUrl: string,
    token: string,
    name: Name,
    args: SiteArgs<Name>,
    callid?: string,
  ): Promise<SiteAnswer<Name>> {
    const headers = { Authorization: `Bearer ${token}` };
    return this.ask(`${siteUrl}/service/call`, { function: name, args, callid }, headers);
  }

  callOpen<Name extends OpenFunctionName>(
    siteUrl: string,
    name: Name,
    args: OpenArgs<Name>,
  ): Promise<OpenAnswer<Name>> {
    return this.ask(`${siteUrl}/service/open`, { function: name, args });
  }

  /** The token endpoint. An answer with `error` is an answer. */
  async requestToken(siteUrl: string, fields: Record<string, string>): Promise<CoreTokenAnswer> {
    const answer = await this.post(`${siteUrl}/login/token.php`, new URLSearchParams(fields));
    // Another product may put something else under these names.
    return Object.fromEntries(Object.entries(answer).filter(([, value]) => typeof value === 'string'));
  }

  /** Adds the files of the form to a draft area. `send` sends them in place of `fetch`, which tells no progress. */
  async upload(siteUrl: string, token: string, form: FormData, send: CoreSend): Promise<UploadAnswer> {
    const headers = { Authorization: `Bearer ${token}` };
    const answer = await this.postForRecord<UploadAnswer>(`${siteUrl}/service/upload`, form, headers, send);
    if (typeof answer.itemid !== 'number') {
      throw this.createUnreachable('core.nolearningsite');
    }
    return answer;
  }

  private async ask<Answer>(address: string, call: Call, headers?: Record<string, string>): Promise<Answer> {
    if (QUESTION.test(call.function)) {
      return this.send(address, call, headers);
    }
    const content = JSON.stringify([address, call, headers]);
    const last = this.unanswered.get(call.function);
    this.unanswered.delete(call.function);
    const callid = call.callid ?? (last?.content === content ? last.callid : crypto.randomUUID());
    const send = () => this.send<Answer>(address, { ...call, callid }, headers);
    try {
      // The site may have done it, and only its answer was lost.
      return await send().catch((error: CoreError) => {
        if (error.errorcode !== CONNECTION_LOST) {
          throw error;
        }
        return send();
      });
    } catch (error) {
      if (error instanceof CoreError && error.kind === 'unreachable' && MAKES.test(call.function)) {
        this.unanswered.set(call.function, { content, callid });
      }
      throw error;
    }
  }

  private async send<Answer>(address: string, call: Call, headers?: Record<string, string>): Promise<Answer> {
    const body = JSON.stringify(call);
    const answer = await this.postForRecord<object>(address, body, { 'Content-Type': 'application/json', ...headers });
    const complete = completeAnswer(call.function, answer);
    if (!complete) {
      throw this.createUnreachable('core.nolearningsite');
    }
    return complete as Answer;
  }

  /** An answer with a kind is an error. */
  private async postForRecord<Answer extends object>(...request: Parameters<typeof this.post>): Promise<Answer> {
    const answer = await this.post(...request);
    if ('kind' in answer) {
      throw this.readError(answer as Partial<SiteError>);
    }
    return answer as Answer;
  }

  /** Whatever is not a JSON record with status 200 means that the site was not reached. */
  private async post(
    address: string,
    body: BodyInit,
    headers?: Record<string, string>,
    send: CoreSend = fetchInTime,
  ): Promise<object> {
    if (!this.network.online()) {
      throw this.createUnreachable('core.networkerrormsg');
    }
    try {
      const response = await send(address, { method: 'POST', body, headers, credentials: 'omit' });
      if (response.status >= 500) {
        throw this.createUnreachable('core.siteproblem', response.status);
      }
      const text = await response.text();
      const answer = readAnswer(text);
      if (response.status !== 200 || typeof answer !== 'object' || !answer || Array.isArray(answer)) {
        throw new SyntaxError('The answer is no record');
      }
      texts.set(answer, text);
      dates.set(answer, response.headers.get('Date'));
      return answer;
    } catch (error) {
      if (error instanceof CoreError) {
        throw error;
      }
      const reason = REASONS[(error as Error).name];
      throw reason ? this.createUnreachable(reason) : this.createUnreachable('core.cannotconnect', 0, CONNECTION_LOST);
    }
  }

  private createUnreachable(key: string, value?: number, errorcode?: string): CoreError {
    return new CoreError('unreachable', this.lang.instant(key, { $a: value }), errorcode);
  }

  /** An error of a kind that this version does not know says nothing of the data. The site writes it as plain text. */
  readError({ kind, error, errorcode, available }: Partial<SiteError>): CoreError {
    const known = KINDS.find((name) => name === kind) ?? 'unreachable';
    const text = escapeHtml(error ?? '') || this.lang.instant('core.cannotconnect');
    return new CoreError(known, text, errorcode, available);
  }
}

/** The JSON of an answer that nobody has changed yet. To write a long one anew takes long. */
export function writeAnswer(answer: object): string {
  const text = texts.get(answer) ?? JSON.stringify(answer);
  texts.delete(answer);
  return text;
}

/** The time on the site when it gave the answer, in milliseconds, if it told that. */
export function readTime(answer: object): number | undefined {
  return Date.parse(dates.get(answer) ?? '') || undefined;
}

function fetchInTime(address: string, request: RequestInit): Promise<Response> {
  return fetch(address, { ...request, signal: AbortSignal.timeout(CoreConstants.WS_TIMEOUT) });
}
