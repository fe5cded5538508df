import { Pipe, PipeTransform } from '@angular/core';

/** A number of seconds as hours, minutes and seconds: 01:05:09. */
@Pipe({ name: 'coreSecondsToHMS' })
export class CoreSecondsToHMSPipe implements PipeTransform {
  transform(seconds: number): string {
    const whole = Math.floor(seconds);
    const parts = [whole / 3600, (whole / 60) % 60, whole % 60];
    return parts.map((part) => String(Math.floor(part)).padStart(2, '0')).join(':');
  }
}
