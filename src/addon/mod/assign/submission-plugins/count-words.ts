import { parseHtml } from '@core/services/parse-html';
import type { AssignRecord } from '../assign.records';

const BLOCKS = 'p, div, br, li, h1, h2, h3, h4, h5, h6, td, th, blockquote, pre';

/** Words are what stands between blanks. */
export function countWords(html: string): number {
  const body = parseHtml(html);
  body.querySelectorAll(BLOCKS).forEach((block) => {
    block.before(' ');
    block.after(' ');
  });
  return body.textContent.match(/\S+/g)?.length ?? 0;
}

/** 0 when the text may be of any length. */
export function findWordLimit({ configs }: AssignRecord): number {
  const own = configs.filter(({ kind, type }) => kind === 'submission' && type === 'onlinetext');
  const find = (wanted: string) => own.find(({ name }) => name === wanted)?.value;
  return find('wordlimitenabled') === '1' ? Number(find('wordlimit')) : 0;
}
