/*
 * Checks how the grade table is laid out, from short outlines in place of full items. An outline
 * becomes items, `buildTable` makes the table, and the tests compare the widths, row classes and
 * columns that result.
 */
import type { GradeItem } from '@contract/grades';
import { buildTable } from './grades-table';

/** Each as its depth and, for a category, a star. */
function makeItems(outline: string): GradeItem[] {
  // "0* 1" makes a category at depth 0 and an item at depth 1 within it. The place in the outline
  // becomes the id.
  return outline.split(' ').map((place, index) => {
    const [, depth, star] = /(\d)(\*?)/.exec(place)!;
    const itemtype = star ? 'category' : 'mod';
    return { id: index, itemtype, depth: Number(depth), itemname: place, dimmed: false, grade: '0' } as GradeItem;
  });
}

// In "0 0* 1 1 0" the deepest indent is 1, so the first header is 2 wide. The category's own name
// is only 1 wide, as its indenting cell already stands in that row.
test.each([
  ['without categories', '0 0', 1, [1, 1]],
  ['a category in the middle', '0 0* 1 1 0', 2, [2, 1, 1, 1, 2]],
  ['categories within others, which end together', '0* 1* 2* 3 3 1 0', 4, [3, 2, 1, 1, 1, 3, 4]],
  ['neighbours, and one without items at the end', '0* 1 0* 1* 2 0*', 3, [2, 2, 2, 1, 1, 2]],
])('every value stands under its header: %s', (_, outline, width, names) => {
  const { columns, rows } = buildTable(['gradeitem', 'weight', 'grade', 'unknown'], makeItems(outline));
  expect(columns.map(({ name, colspan }) => [name, colspan])).toEqual([
    ['gradeitem', width],
    ['weight', 1],
    ['grade', 1],
  ]);
  expect(rows.map(({ colspan }) => colspan)).toEqual(names);
  rows.forEach((row, index) => {
    // The categories whose cell reaches this row, their own row included. In "0 0* 1 1 0" the
    // category at place 1 spans 3 rows and so covers places 1 to 3.
    const indents = rows.filter(
      (above, place) => above.itemtype === 'category' && place <= index && index < place + above.rowspan,
    );
    // With less the values would slip to the left of their headers, with more to the right.
    expect(indents.length + row.colspan).toBe(width);
    // A value that is missing has an empty cell.
    expect([row.weight, row.grade]).toEqual(['', '0']);
  });
});

test('a site has stripes when it asks for them', () => {
  const [plain, striped] = makeItems('0 0');
  const { rows } = buildTable(['grade'], [plain, { ...striped, rowclass: 'even', dimmed: true }]);
  expect(rows.map(({ rowclass }) => rowclass)).toEqual(['', 'even dimmed_text']);
});

// The order of preference decides, not that of the columns: "rank" comes first here but is no
// candidate.
test.each([
  [['weight', 'grade', 'percentage', 'feedback'], 'grade'],
  [['rank', 'lettergrade', 'feedback'], 'lettergrade'],
])('of %j a narrow screen shows %s', (names, shown) => {
  const { columns } = buildTable(['gradeitem', ...names], makeItems('0'));
  expect(columns.filter(({ hiddenPhone }) => !hiddenPhone).map(({ name }) => name)).toEqual(['gradeitem', shown]);
});
