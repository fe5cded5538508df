import { Injectable, isDevMode } from '@angular/core';

export interface CoreLogger {
  debug(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/** Writes to the console under the name of a class. Debug lines come in development builds only. */
@Injectable({ providedIn: 'root' })
export class CoreLoggerProvider {
  getInstance(className: string): CoreLogger {
    const label = `${className}:`;
    return {
      debug: (...values) => isDevMode() && console.debug(label, ...values),
      warn: (...values) => console.warn(label, ...values),
      error: (...values) => console.error(label, ...values),
    };
  }
}
