import type { InputOptionsWithoutTransform, InputSignal, InputSignalWithTransform, Type } from '@angular/core';
import type { CorePageParams } from './page-registry';

/** The pages of all features, by their navigation name. `src/app/features.ts` fills it. */
// eslint-disable-next-line @typescript-eslint/no-empty-object-type
export interface CorePages {}
export type CorePageName = keyof CorePages & string;

/**
 * What a page takes: its inputs. Those without a default are required, unless they may be undefined. Nobody can say it of a
 * page whose name is known only when it opens, such as one from before a reload.
 */
export type CoreParamsOf<Name extends CorePageName> = CorePageName extends Name
  ? CorePageParams
  : Name extends unknown
    ? ParamsOf<CorePages[Name]>
    : never;

/** What follows the name of a page: nothing, for one that needs no parameters. */
export type CoreGiven<Name extends CorePageName> =
  Partial<CoreParamsOf<Name>> extends CoreParamsOf<Name> ? [params?: CoreParamsOf<Name>] : [params: CoreParamsOf<Name>];

/** A page to open, with what it takes. */
export type CorePagePlace = {
  [Name in CorePageName]: { readonly name: Name; readonly params: CoreParamsOf<Name> };
}[CorePageName];

/** The pages of some features, as their records tell them. */
export type CorePagesOf<Feature> = {
  [Name in NameIn<PagesIn<Feature>>]: PageBehind<Extract<PagesIn<Feature>, Record<Name, unknown>>[Name]>;
};
type PagesIn<Feature> = Feature extends { readonly pages: infer Pages } ? Pages : never;
type NameIn<Pages> = Pages extends unknown ? keyof Pages : never;
type PageBehind<Load> = Load extends () => Promise<infer Class> ? PageOf<Class> : never;
/** What a loader is said to bring has `Type<unknown>` beside the page itself. */
type PageOf<Class> = Class extends Type<infer Page> ? (unknown extends Page ? never : Page) : never;

type ParamsOf<Page> = {
  readonly [Key in keyof Page as Needed<Key, Page[Key]>]: Written<Page[Key]>;
} & {
  readonly [Key in keyof Page as Page[Key] extends AnyInput ? Key : never]?: Written<Page[Key]>;
};
type Needed<Key, Field> = Field extends WithDefault ? never : undefined extends Written<Field> ? never : Key;
/* eslint-disable @typescript-eslint/no-explicit-any -- "unknown" matches no signal */
type AnyInput = InputSignalWithTransform<any, any>;
type Written<Field> = Field extends InputSignalWithTransform<any, infer Value> ? Value : undefined;
/* eslint-enable */

interface WithDefault {
  readonly hasDefault: true | undefined;
}

declare module '@angular/core' {
  interface InputFunction {
    /** The type of an input tells in this way that there is a default. */
    <Value>(initialValue: Value, options?: InputOptionsWithoutTransform<Value>): InputSignal<Value> & WithDefault;
  }
}
