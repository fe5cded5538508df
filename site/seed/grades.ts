/*
 * Turns nested plans of grade categories into one flat list of records, and holds such plans for
 * three courses. A course finds its plan by its full name, and a category finds its activities by
 * their names within the course, so a renamed course or activity drops out of its gradebook
 * without an error. Each plan is walked from the outside in: a category gets its numbers, joins
 * the list, and then serves as the parent of those inside it.
 */
import type { BaseRecords } from '../records';
import type { GradeCategory, TeacherItem } from '../records/grades';
import { CHLOE, LENA, SAMIR } from './course-plans';

interface CategoryPlan {
  name: string;
  /**
   * Missing: 1. "Field work" has 3, "Taking part" falls back to 1.
   */
  weight?: number;
  /** Names of activities. */
  lessons?: readonly string[];
  /**
   * Written without ids, because `seedGrades` numbers them while it walks the plan.
   */
  items?: readonly Omit<TeacherItem, 'id'>[];
  /**
   * May nest to any depth; "Pond diary" lies two levels below its course.
   */
  categories?: readonly CategoryPlan[];
}

/**
 * Goes with Lena's 17 of 20, so the "three points" in the text have to change together with that
 * grade.
 */
const WINTER_DIARY = `<p>Lena, this is the diary of somebody who goes out when it rains. Your drawing of the ice with the
  trapped leaves shows more than most photos do.</p>
  <p>Three things for spring:</p>
  <ul>
    <li>Write the temperature of the water next to that of the air. You will need both for the food web.</li>
    <li>Say how you counted. “Many” is not a number, “12 in one square metre” is.</li>
    <li>Leave some space below each page. In May you will want to add what became of it.</li>
  </ul>
  <p>The three points are missing for the week in January without an entry. Everybody has such a week. Next time write one
  line that says so, and it counts.</p>`;

/** By the name of the course. */
const GRADEBOOKS: Readonly<Record<string, Omit<CategoryPlan, 'name'>>> = {
  'Biology: Life in the pond': {
    categories: [
      {
        name: 'Field work',
        weight: 3,
        lessons: ['Draw a food web'],
        items: [
          {
            name: 'Water sample: taken, labelled, kept cool',
            max: 10,
            given: {
              [LENA]: { grade: 9 },
              [SAMIR]: { grade: 10, feedback: '<p>A model jar!</p>' },
              [CHLOE]: { grade: 6 },
            },
          },
        ],
        categories: [
          {
            name: 'Pond diary',
            items: [
              {
                name: 'Winter',
                max: 20,
                given: {
                  [LENA]: { grade: 17, feedback: WINTER_DIARY },
                  [SAMIR]: { grade: 12.5 },
                  [CHLOE]: { grade: 19 },
                },
              },
              { name: 'Spring', max: 20, given: {} },
            ],
          },
        ],
      },
      {
        name: 'Taking part',
        lessons: [
          'Which day for the night walk?',
          'What will you bring for the picnic?',
          'A name for the heron',
          'How we learn at the pond',
        ],
      },
    ],
    items: [
      {
        name: 'Ten Latin names, by heart',
        max: 10,
        given: {
          [LENA]: {
            grade: 0,
            feedback: '<p>You were ill that day. Come and see me on Tuesday, then we make this a ten.</p>',
          },
          [SAMIR]: { grade: 7 },
          [CHLOE]: { grade: 8 },
        },
      },
    ],
  },
  'Mathematics: Right triangles': {
    items: [
      {
        name: 'A right angle from a rope',
        max: 12,
        given: { [LENA]: { grade: 11, feedback: '<p>Quick and exact.</p>' }, [SAMIR]: { grade: 12 } },
      },
    ],
  },
  'History: Castles and towns': {
    items: [{ name: 'Talk: a job in the castle', max: 15, given: { [SAMIR]: { grade: 13 }, [CHLOE]: { grade: 14 } } }],
  },
};

/** A gradebook for every course. The activities of all features have to be there. */
export function seedGrades({ courses, modules }: Pick<BaseRecords, 'courses' | 'modules'>): GradeCategory[] {
  const categories: GradeCategory[] = [];
  // One counter serves categories, their totals and items alike, so no number occurs twice in the
  // gradebooks. It also runs on from course to course.
  let nextId = 1;
  const add = (courseid: number, parent: number, plan: CategoryPlan) => {
    const { name, weight = 1, lessons = [], items = [] } = plan;
    // The order is that of `modules`, not of `lessons`. A name that no module of the course has is
    // passed over, and two modules of the same name both count.
    const ids = modules.filter((module) => module.courseid === courseid && lessons.includes(module.name));
    // The fields are evaluated from top to bottom, which fixes the numbers. Were the biology
    // course the first, it would get 1, its total 2 and the Latin names 3, then "Field work" 4,
    // its total 5 and the water sample 6.
    const category: GradeCategory = {
      id: nextId++,
      totalid: nextId++,
      courseid,
      parent,
      name,
      weight,
      moduleids: ids.map(({ id }) => id),
      items: items.map((item) => ({ ...item, id: nextId++ })),
    };
    categories.push(category);
    // Runs after the push, so a parent stands before its children in the list.
    plan.categories?.forEach((inner) => add(courseid, category.id, inner));
  };
  // Spreading the missing plan of a course adds nothing, so such a course still gets one category
  // without items or activities. Parent 0 marks the outermost category of a course.
  courses.forEach(({ id, fullname }) => add(id, 0, { name: fullname, ...GRADEBOOKS[fullname] }));
  return categories;
}
