import { inject } from '@angular/core';
import { CoreLoggerProvider } from '@core/services/logger.service';

/** For pipes that also take a number as text. A text that does not begin with one is logged and shown as it is. */
export function numberReader(pipe: string): (value: number | string, show: (number: number) => string) => string {
  const logger = inject(CoreLoggerProvider).getInstance(pipe);
  return (value, show) => {
    const number = typeof value === 'number' ? value : parseInt(value, 10);
    if (Number.isNaN(number)) {
      logger.error('Invalid value received', value);
      return String(value ?? '');
    }
    return show(number);
  };
}
