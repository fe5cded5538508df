import type {
  OpenAnswer,
  OpenArgs,
  OpenFunctionName,
  SiteAnswer,
  SiteArgs,
  SiteFunctionName,
} from '@contract/functions';
import { z } from 'zod';
import type { Visitor } from '../course-access';
import type { Token } from '../records/accounts';
import type { SiteState } from '../state';

/** A check for every parameter of the contract. The service runs them before it calls the function. */
type ParameterChecks<Args> = {
  [Name in keyof Args]-?: undefined extends Args[Name]
    ? z.ZodOptional<z.ZodType<Exclude<Args[Name], undefined>>>
    : z.ZodType<Args[Name]>;
};

/** The call of a signed-in user. */
export interface UserCall extends Visitor {
  readonly token: Token;
}

/** Functions that need a token. */
export type SiteHandlers = {
  readonly [Name in SiteFunctionName]?: {
    readonly params: ParameterChecks<SiteArgs<Name>>;
    answer(args: SiteArgs<Name>, call: UserCall): SiteAnswer<Name>;
  };
};

/** Functions that are called without a token. */
export type OpenHandlers = {
  readonly [Name in OpenFunctionName]?: {
    readonly params: ParameterChecks<OpenArgs<Name>>;
    answer(args: OpenArgs<Name>, site: SiteState): OpenAnswer<Name>;
  };
};

export const text = z.string();
/** A name or a subject. */
export const title = text.trim().max(255);
export const id = z.int().nonnegative();
