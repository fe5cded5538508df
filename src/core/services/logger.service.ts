import { Injectable, isDevMode } from '@angular/core';
import { DeviceError } from '@platform/device-error';
import { CoreError } from './error';

export interface CoreLogger {
  debug(...values: unknown[]): void;
  warn(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

/**
 * Writes to the console under the name of a class. Debug lines come in development builds only, and so do warnings of
 * what can go wrong in a sound app: a lost connection, a full device, an account that was deleted meanwhile.
 */
@Injectable({ providedIn: 'root' })
export class CoreLoggerProvider {
  getInstance(className: string): CoreLogger {
    const label = `${className}:`;
    return {
      debug: (...values) => debug(label, ...values),
      warn: (...values) => (values.some(isNoFault) ? debug : console.warn)(label, ...values),
      error: (...values) => console.error(label, ...values),
    };
  }
}

function debug(...values: unknown[]): void {
  if (isDevMode()) {
    console.debug(...values);
  }
}

function isNoFault(value: unknown): boolean {
  return value instanceof CoreError || value instanceof DeviceError;
}
