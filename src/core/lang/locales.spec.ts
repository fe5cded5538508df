/*
 * Checks which configured language serves a browser's tag: the same code, then the code before the
 * hyphen, then one with equal language and script. Invalid tags find none.
 */
import configuration from '../../assets/config.json';
import { findLanguage } from './locales';

test.each([
  ['de-AT', 'de'],
  ['de-du', 'de-du'],
  ['nb-NO', 'no'],
  ['nn', 'no'],
  ['pt-BR', 'pt-br'],
  ['sr', 'sr-cr'],
  ['sr-Latn-RS', 'sr-lt'],
  ['zh-HK', 'zh-tw'],
  ['zh', 'zh-cn'],
  ['my', 'un'],
  ['en-GB', 'en'],
  ['eo', undefined],
  ['not a language', undefined],
])('who wants %s reads %s', (wanted, language) => {
  expect(findLanguage(wanted, Object.keys(configuration.languages))).toBe(language);
});
