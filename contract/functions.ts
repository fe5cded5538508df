import type { AccountFunctions, OpenAccountFunctions } from './accounts';
import type { OpenSiteFunctions, SiteSessionFunctions } from './site';

/** The site functions that need a token, by name, each with its parameters and its answer. */
export interface SiteFunctions extends SiteSessionFunctions, AccountFunctions {}

/** The site functions that are called without a token. */
export interface OpenFunctions extends OpenSiteFunctions, OpenAccountFunctions {}

export type SiteFunctionName = keyof SiteFunctions;
export type OpenFunctionName = keyof OpenFunctions;

export type SiteArgs<Name extends SiteFunctionName> = SiteFunctions[Name]['args'];
export type SiteAnswer<Name extends SiteFunctionName> = SiteFunctions[Name]['answer'];
export type OpenArgs<Name extends OpenFunctionName> = OpenFunctions[Name]['args'];
export type OpenAnswer<Name extends OpenFunctionName> = OpenFunctions[Name]['answer'];
