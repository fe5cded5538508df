import type { CoreMainMenuCustomItem } from './mainmenu.records';

type Label = Pick<CoreMainMenuCustomItem, 'label' | 'icon'>;

interface Item {
  readonly url: string;
  readonly type: string;
  readonly labels: Map<string, Label>;
}

/** Users of this language alone see such a label. */
const ONLY = '_only';
/** Seen by everybody whose language has no label of its own. */
const ANY = 'none';

/** Reads lines of "label|address|type|language|icon". An address may have a line for each of several languages. */
export function readCustomMenuItems(config: string, language: string, fallback: string): CoreMainMenuCustomItem[] {
  return readItems(config).flatMap(({ url, type, labels }) => {
    const label = [language, language + ONLY, ANY, fallback].map((key) => labels.get(key)).find(Boolean);
    const shown = label ?? [...labels].find(([key]) => !key.includes(ONLY))?.[1];
    return shown ? [{ url, type, ...shown }] : [];
  });
}

function readItems(config: string): Item[] {
  const items = new Map<string, Item>();
  for (const line of config.split(/\r\n|\r|\n/)) {
    const [label, url, type, language, icon] = line.split('|').map((field) => field.trim());
    if (label && url && type) {
      const key = `${url}#${type}`;
      const item = items.get(key) ?? { url, type, labels: new Map() };
      items.set(key, item);
      const usualIcon = type === 'embedded' ? 'qr-scanner' : 'link';
      item.labels.set(language?.toLowerCase() || ANY, { label, icon: icon || usualIcon });
    }
  }
  return [...items.values()];
}
