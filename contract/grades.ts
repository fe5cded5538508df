import type { NoArgs, PlainText } from './common';

export interface CourseGrade {
  courseid: number;
  courseFullName: string;
  grade: string;
}

/** A row of the grades table. */
export interface GradeItem {
  id: number;
  /** "category" or another. */
  itemtype: string;
  depth: number;
  itemname: string;
  module?: string;
  /** The course-module id. */
  cmid?: number;
  link?: string;
  dimmed: boolean;
  /** Classes of the row. A site that wants stripes names "odd" and "even" in turn. */
  rowclass?: string;
  weight: string;
  grade: string;
  range: string;
  percentage: string;
  lettergrade: string;
  rank: string;
  average: string;
  feedback: string;
  contributiontocoursetotal: string;
}

export interface ModuleGradeItem {
  id: number;
  /** 0: the grade, else an outcome. */
  itemNumber: number;
  name: PlainText;
  grade?: number;
  gradeformatted: string;
  feedback: string;
}

export interface GradeFunctions {
  core_grade_get_course_grades: { args: NoArgs; answer: { grades: CourseGrade[] } };
  /** `columns` are the names of those that are shown. */
  core_grade_get_items: {
    args: { courseid: number; userid: number };
    answer: { columns: string[]; items: GradeItem[] };
  };
  core_grade_get_module_items: {
    args: { courseid: number; moduleid: number; userid: number };
    answer: { items: ModuleGradeItem[] };
  };
}
