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
import { Network } from '@platform/network';
import { completeAnswer } from './site-answers';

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

/** Sends calls to a site and turns what went wrong into a `CoreError`. Knows neither accounts nor caches. */
@Injectable({ providedIn: 'root' })
export class CoreSiteClient {
  private readonly network = inject(Network);
  private readonly lang = inject(CoreLangProvider);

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

  private async ask<Answer>(
    address: string,
    call: { function: SiteFunctionName | OpenFunctionName; args: object; callid?: string },
    headers?: Record<string, string>,
  ): Promise<Answer> {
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
      const answer = await response.json();
      if (response.status !== 200 || typeof answer !== 'object' || !answer || Array.isArray(answer)) {
        throw new SyntaxError('The answer is no record');
      }
      return answer;
    } catch (error) {
      throw error instanceof CoreError ? error : this.createUnreachable(REASONS[(error as Error).name]);
    }
  }

  private createUnreachable(key = 'core.cannotconnect', value?: number): CoreError {
    return new CoreError('unreachable', this.lang.instant(key, { $a: value }));
  }

  /** An error of a kind that this version does not know says nothing of the data. */
  readError({ kind, error, errorcode, available }: Partial<SiteError>): CoreError {
    const known = KINDS.find((name) => name === kind) ?? 'unreachable';
    return new CoreError(known, error || this.lang.instant('core.cannotconnect'), errorcode, available);
  }
}

function fetchInTime(address: string, request: RequestInit): Promise<Response> {
  return fetch(address, { ...request, signal: AbortSignal.timeout(CoreConstants.WS_TIMEOUT) });
}
