import type { Type } from '@angular/core';

/** How a handler hands a component over: `() => import('./index/index').then((m) => m.AddonModBookIndexComponent)`. */
export type CoreComponentLoader = () => Promise<Type<unknown>>;
