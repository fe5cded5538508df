import * as features from './features';
import type { SiteFeature } from './features/feature';
import { openHandlers, siteHandlers } from './functions';
import { seedRecords } from './seed';
import { SiteState } from './state';

type FeatureLists = ReturnType<NonNullable<(typeof features)[keyof typeof features]['seed']>>;
/** From "one of them" to "all of them": TypeScript joins what a function takes. */
type All<Lists> = (Lists extends unknown ? (lists: Lists) => void : never) extends (all: infer Every) => void
  ? Every
  : never;

// What the site stands on knows no feature. These join it here.
declare module './records' {
  interface SiteRecords extends All<FeatureLists> {}
}
declare module './state' {
  interface SiteState {
    /** What is built. Features ask each other through this list, since they cannot import it. */
    readonly features: readonly SiteFeature[];
  }
}

/** A fresh site with all features. */
export function makeState(address: string, appOrigins: readonly string[]): SiteState {
  const functions = [...Object.keys(openHandlers), ...Object.keys(siteHandlers)];
  const state = new SiteState(address, appOrigins, functions, seedRecords);
  return Object.assign(state, { features: Object.values(features) });
}
