import type { DatabaseField } from '@contract/database';
import { escapeHtml } from '@core/services/escape-html';

/** What a component in a template shows: a field, an action of an entry, or a name to search authors by. */
export type AddonModDataPlaceKind = 'field' | 'action' | 'author';

export interface AddonModDataPlace {
  readonly kind: AddonModDataPlaceKind;
  /** The id of the field, else the name that templates have for it. */
  readonly name: string;
  /** 0 in a form. */
  readonly entryId: number;
}

/** No text can hold them, and no cleaner of HTML minds them, wherever they stand. */
const [START, END] = [`\uE000${crypto.randomUUID()} `, '\uE001'];
const MARK = new RegExp(`${START}([^\uE000\uE001]*)${END}`);
/** What has a meaning in patterns. */
const SIGNS = /[\\^$.*+?()[\]{}|]/g;

/** Marks in a template where a component belongs. */
export function markPlace(kind: AddonModDataPlaceKind, name: string | number, entryId = 0): string {
  return `${START}${kind} ${name} ${entryId}${END}`;
}

/**
 * The template with a mark for each field that it names as "[[Name]]", or "[[Name#id]]" for its id. `markAction` gives what
 * takes the place of an "##action##"; where it gives nothing the template stays as it is.
 */
export function fillTemplate(
  template: string,
  fields: readonly DatabaseField[],
  entryId: number,
  markAction: (name: string) => string | undefined,
): string {
  const named = fields.flatMap((field) =>
    [field.name, escapeHtml(field.name)].map((name) => [name.trim(), field] as const),
  );
  // The first of two fields takes the places of both, when their names differ in case only.
  const byName = new Map(named.toReversed().map(([name, field]) => [fold(name), field]));
  // Brackets may stand around a place, and in a name. So only the names themselves tell where one ends.
  const names = named.map(([name]) => name.replace(SIGNS, '\\$&')).join('|');
  const tags = new RegExp(`\\[\\[\\s*(?<field>${names})\\s*(?<id>#id)?\\]\\]|##(?<action>\\w+)##`, 'gi');
  return template.replace(tags, (tag: string, ...groups: unknown[]) => {
    const { field: name = '', id, action } = groups.at(-1) as Partial<Record<'field' | 'id' | 'action', string>>;
    if (action) {
      return markAction(action) ?? tag;
    }
    const field = byName.get(fold(name));
    return !field ? tag : id ? `field_${field.id}` : markPlace('field', field.id, entryId);
  });
}

/** Finds the marked places, each with a node that stands there for now. Marks within attributes stand for nothing. */
export function findPlaces(content: Element): (readonly [place: AddonModDataPlace, node: ChildNode])[] {
  for (const element of content.querySelectorAll('*')) {
    [...element.attributes]
      .filter(({ value }) => MARK.test(value))
      .forEach(({ name }) => element.removeAttribute(name));
  }
  const texts = document.createTreeWalker(content, NodeFilter.SHOW_TEXT);
  const marked: Text[] = [];
  while (texts.nextNode()) {
    if (MARK.test(texts.currentNode.nodeValue!)) {
      marked.push(texts.currentNode as Text);
    }
  }
  return marked.flatMap((text) => {
    // Every second part is what stood within a mark.
    const parts = text.data.split(MARK);
    const nodes = parts.map((part, index) => document.createTextNode(index % 2 ? '' : part));
    text.replaceWith(...nodes);
    return parts.flatMap((part, index) => (index % 2 ? [[readPlace(part), nodes[index]] as const] : []));
  });
}

function readPlace(mark: string): AddonModDataPlace {
  const [kind, name, entryId] = mark.split(' ');
  return { kind: kind as AddonModDataPlaceKind, name, entryId: Number(entryId) };
}

function fold(name: string): string {
  return name.trim().toLowerCase();
}
