import { tameLetters } from '@core/services/tame-letters';

/**
 * What each text that is to be tamed has, and few others, as it stands or in numbers: many letters of far scripts in a row,
 * other than Chinese and Korean ones, or characters of direction. To look at each field of a long answer takes longer than
 * to read it.
 */
const SUSPECTS = [
  /[\u0300-\u3164\ua66f-\uabff\ud800-\uffff][\u00ad-\u3164\ua66f-\uabff\ud800-\uffff]{20}/,
  /(?:\\u[0-3ad-f][\da-f]{3}){21}/i,
  /[\u202a-\u202e\u2066-\u2069]/,
  /\\u20(?:2[a-e]|6[6-9])/i,
];
const NAMES_OF_FILES = ['filename', 'filepath'];
const DIRECTIONS = /[\u202a-\u202e\u2066-\u2069]/g;

/** Reads the JSON of a site, in which any text may come from any user. */
export function readAnswer(json: string): unknown {
  return SUSPECTS.some((suspect) => suspect.test(json)) ? JSON.parse(json, tame) : JSON.parse(json);
}

function tame(key: string, value: unknown): unknown {
  if (typeof value !== 'string') {
    return value;
  }
  return tameLetters(NAMES_OF_FILES.includes(key) ? value.replace(DIRECTIONS, '') : value);
}
