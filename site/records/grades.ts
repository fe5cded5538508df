export interface GivenGrade {
  /** Points, or the place of a label on its scale, which counts from 1. */
  grade: number;
  /** Markup. */
  feedback?: string;
}

/** What a teacher grades by hand. */
export interface TeacherItem {
  id: number;
  name: string;
  /** The highest number of points. */
  max: number;
  /** By the learner's id. */
  given: Readonly<Record<number, GivenGrade>>;
}

/** What counts together, in another category or for the course. */
export interface GradeCategory {
  id: number;
  /** The total has an id of its own. */
  totalid: number;
  courseid: number;
  /** Id of the category around it. 0: this is the course itself. */
  parent: number;
  name: string;
  /** Beside the other parts of the category around it, each of which weighs 1. */
  weight: number;
  /** Those that no category names count for the course. */
  moduleids: number[];
  items: TeacherItem[];
}
