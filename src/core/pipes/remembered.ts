import { type Signal, computed } from '@angular/core';

/**
 * The work of an impure pipe, which is asked at each redraw. It is done again only when its values change, or a signal
 * that it read, such as the language.
 */
export function remembered<V extends readonly unknown[]>(makeText: (...values: V) => string): (...values: V) => string {
  let text: Signal<string> | undefined;
  let madeFrom: readonly unknown[] = [];
  return (...values) => {
    if (!text || values.some((value, index) => value !== madeFrom[index])) {
      text = computed(() => makeText(...values));
      madeFrom = values;
    }
    return text();
  };
}
