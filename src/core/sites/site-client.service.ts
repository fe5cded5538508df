import { Injectable } from '@angular/core';
import type {
  OpenAnswer,
  OpenArgs,
  OpenFunctionName,
  SiteAnswer,
  SiteArgs,
  SiteFunctionName,
} from '@contract/functions';

export interface CoreTokenAnswer {
  token?: string;
  privatetoken?: string;
  error?: string;
  errorcode?: string;
}

/** Sends calls to a site and turns what went wrong into a `CoreError`. Knows neither accounts nor caches. */
@Injectable({ providedIn: 'root' })
export class CoreSiteClient {
  call<Name extends SiteFunctionName>(
    siteUrl: string,
    token: string,
    name: Name,
    args: SiteArgs<Name>,
    callid?: string,
  ): Promise<SiteAnswer<Name>> {
    throw new Error(`not built ${siteUrl} ${token.length} ${name} ${args} ${callid}`);
  }

  callOpen<Name extends OpenFunctionName>(
    siteUrl: string,
    name: Name,
    args: OpenArgs<Name>,
  ): Promise<OpenAnswer<Name>> {
    throw new Error(`not built ${siteUrl} ${name} ${args}`);
  }

  /** The token endpoint. An answer with `error` is an answer. */
  requestToken(siteUrl: string, fields: Readonly<Record<string, string>>): Promise<CoreTokenAnswer> {
    throw new Error(`not built ${siteUrl} ${fields}`);
  }
}
