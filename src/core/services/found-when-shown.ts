import { type Signal, computed, signal } from '@angular/core';

/**
 * What a row of many shows once it is known. It is looked up when the row is first drawn, and after that: a course with
 * thousands of activities is on the screen before the first of them asks for more. Without an answer `before` stays.
 */
export function foundWhenShown<Value>(before: Value, find: () => Promise<Value>): Signal<Value> {
  const found = signal(before);
  let isAsked = false;
  return computed(() => {
    if (!isAsked) {
      isAsked = true;
      setTimeout(() => find().then(found.set, () => undefined));
    }
    return found();
  });
}
