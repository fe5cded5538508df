import type { CourseGrade } from '@contract/grades';

export type CoreGradesCourseGrade = CourseGrade;

/** One choice of a grade menu. */
export interface CoreGradesMenuEntry {
  label: string;
  value: number;
}

/** What a grade consists of, in the order of the grade item page. */
export const GRADE_VALUES = [
  'weight',
  'grade',
  'range',
  'percentage',
  'lettergrade',
  'rank',
  'average',
  'feedback',
  'contributiontocoursetotal',
] as const;

/** Site HTML. Grades are texts, so that "0" is one. */
export type CoreGradesValues = { [Name in (typeof GRADE_VALUES)[number]]?: string };

/** What stands before a name. */
interface Picture {
  icon?: string;
  /** Address. */
  image?: string;
}

export interface CoreGradesGradeItem extends CoreGradesValues, Picture {
  itemname?: string;
  /** A page of the site. */
  link?: string;
}

export interface CoreGradesTableColumn {
  name: 'gradeitem' | keyof CoreGradesValues;
  /** There is no room for it on narrow screens, and beside an open item. */
  hiddenPhone: boolean;
  colspan: number;
}

export interface CoreGradesTableRow extends CoreGradesValues, Picture {
  id: number;
  /** "category" or another. */
  itemtype: string;
  rowclass: string;
  /** Of the cell that indents the rows of a category. */
  rowspan: number;
  colspan: number;
  gradeitem: string;
}

/** Each row has its cells in the order of the columns, so that all of them stand under their headers. */
export interface CoreGradesTable {
  columns: CoreGradesTableColumn[];
  rows: CoreGradesTableRow[];
}
