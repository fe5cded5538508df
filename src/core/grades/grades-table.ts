import type { GradeItem } from '@contract/grades';
import {
  type CoreGradesTable,
  type CoreGradesTableColumn,
  type CoreGradesValues,
  GRADE_VALUES,
} from './grades.records';

/** The first of them that the site shows is what people look for, and has room on every screen. */
export const RESULTS: readonly (keyof CoreGradesValues)[] = ['grade', 'percentage', 'lettergrade'];

/** Those of the site that the app knows, in the order of the site. */
export function findValues(columns: readonly string[]): (keyof CoreGradesValues)[] {
  return columns.filter((name): name is keyof CoreGradesValues => (GRADE_VALUES as readonly string[]).includes(name));
}

/**
 * A category has a row with its name, and a cell beside it that reaches down to the last row that belongs to it. So each
 * category within another one pushes its rows further in, and their names get narrower by as much.
 */
export function buildTable(columns: readonly string[], items: readonly GradeItem[]): CoreGradesTable {
  const values = findValues(columns);
  const result = RESULTS.find((name) => columns.includes(name));
  const indents = countIndents(items);
  const colspan = Math.max(0, ...indents) + 1;
  return {
    columns: [
      { name: 'gradeitem', hiddenPhone: false, colspan },
      ...values.map((name): CoreGradesTableColumn => ({ name, hiddenPhone: name !== result, colspan: 1 })),
    ],
    rows: items.map((item, index) => ({
      id: item.id,
      itemtype: item.itemtype,
      rowclass: `${item.rowclass ?? ''} ${item.dimmed ? 'dimmed_text' : ''}`.trim(),
      rowspan: isCategory(item) ? findEnd(items, index) - index : 1,
      colspan: colspan - indents[index],
      gradeitem: item.itemname,
      // A missing cell would move those after it under the wrong headers.
      ...Object.fromEntries(values.map((name) => [name, item[name] ?? ''])),
    })),
  };
}

export function isCategory({ itemtype }: Pick<GradeItem, 'itemtype'>): boolean {
  return itemtype === 'category';
}

/** How many cells of categories stand before the name of each item. */
function countIndents(items: readonly GradeItem[]): number[] {
  const depths: number[] = [];
  return items.map((item) => {
    while (depths.length && depths.at(-1)! >= item.depth) {
      depths.pop();
    }
    if (isCategory(item)) {
      depths.push(item.depth);
    }
    return depths.length;
  });
}

/** The place behind the last item that belongs to the category. */
function findEnd(items: readonly GradeItem[], category: number): number {
  const end = items.findIndex((item, index) => index > category && item.depth <= items[category].depth);
  return end < 0 ? items.length : end;
}
