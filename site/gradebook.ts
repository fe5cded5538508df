/*
 * Works out the grades of a course as a tree: categories hold inner categories, activities and
 * items graded by hand, and each node can tell the grade of a user through `gradeOf`. The
 * constructor builds the tree once; grades are computed when they are asked for, from the leaves
 * up. `rowsOf` then walks down the tree and hands each part its share of the course total.
 * Everything is compared as a fraction from 0 to 1, so that points and scales can be mixed.
 * `moduleGradesOf` reads the items of one activity without the tree.
 */
import type { GradeItem, ModuleGradeItem } from '@contract/grades';
import { isShown } from './course-access';
import { escapeHtml } from './escape-html';
import type { GradedItem } from './features/feature';
import type { Module } from './records/courses';
import type { GivenGrade, GradeCategory } from './records/grades';
import type { SiteState } from './state';

/** Something with grades. Those of a category follow from its parts. */
interface Graded extends Omit<GradedItem, 'itemNumber'> {
  readonly id: number;
  /** 0: it is only shown. */
  readonly weight: number;
  /**
   * Set for an item of an activity. `category` and `parts` belong to categories; an item with none
   * of the three was graded by hand.
   */
  readonly module?: Module;
  readonly category?: GradeCategory;
  readonly parts?: readonly Graded[];
}

/**
 * Lower bounds in falling order, because the first that fits is taken: 0.85 misses 0.9 and gets a
 * B. The 0 at the end catches the rest.
 */
const LETTERS: readonly [from: number, letter: string][] = [
  [0.9, 'A'],
  [0.8, 'B'],
  [0.65, 'C'],
  [0.5, 'D'],
  [0, 'E'],
];
/** Ids below are those of categories and of what teachers grade by hand. */
const IDS_OF_A_MODULE = 10_000;
const NO_VALUES = {
  weight: '',
  grade: '',
  range: '',
  percentage: '',
  lettergrade: '',
  rank: '',
  average: '',
  feedback: '',
  contributiontocoursetotal: '',
};

/** What the learners of a course got. It is worked out anew each time. */
export class Gradebook {
  /**
   * Students with an account; averages and ranks are taken over these alone.
   */
  private readonly learners: readonly number[];
  private readonly course: Graded;

  constructor(
    private readonly site: SiteState,
    private readonly courseid: number,
  ) {
    const { enrolments, gradeCategories } = site.records;
    this.learners = enrolments
      .filter((own) => own.courseid === courseid && own.role === 'student' && site.account(own.userid))
      .map(({ userid }) => userid);
    // Each course needs one category without a parent, which is the root of the tree.
    this.course = this.readCategory(gradeCategories.find((own) => own.courseid === courseid && !own.parent)!);
  }

  /** Category by category. Empty for those who do not learn here. */
  rowsOf(userid: number): GradeItem[] {
    return this.learners.includes(userid) ? this.describeCategory(this.course, userid, 1, 0) : [];
  }

  /** Empty while there is no grade. */
  totalOf(userid: number): string {
    return write(this.course, userid);
  }

  private readCategory(category: GradeCategory): Graded {
    const { modules, gradeCategories } = this.site.records;
    const own = gradeCategories.filter(({ courseid }) => courseid === this.courseid);
    // An inner category lists its modules. The root takes those of the course that no category
    // lists, so that none is lost or counted twice.
    const isHere = ({ id, courseid }: Module) =>
      category.parent
        ? category.moduleids.includes(id)
        : courseid === this.courseid && !own.some(({ moduleids }) => moduleids.includes(id));
    // This order is also the order of the rows: inner categories, activities, then items graded by
    // hand.
    const parts: Graded[] = [
      ...own.filter(({ parent }) => parent === category.id).map((inner) => this.readCategory(inner)),
      ...modules.filter(isHere).flatMap((module) => this.readModule(module)),
      ...category.items.map(({ given, ...item }) => ({
        ...item,
        weight: 1,
        gradeOf: (userid: number) => given[userid],
      })),
    ];
    const { totalid, name, weight } = category;
    // `max` is 100 because `sumUp` gives points out of 100, whatever the parts are measured in.
    return { id: totalid, name, weight, max: 100, category, parts, gradeOf: (userid) => sumUp(parts, userid) };
  }

  private readModule(module: Module): Graded[] {
    // An activity that is not shown keeps its rows but gets weight 0. Of one that is shown, just
    // the item with number 0 counts towards the total.
    const isCounted = isShown(this.site, module);
    return itemsOf(this.site, module).map((item) => ({
      ...item,
      id: idOf(module, item),
      weight: isCounted && item.itemNumber === 0 ? 1 : 0,
      module,
    }));
  }

  /** Its heading, its parts and its total. The course itself has no heading. */
  private describeCategory(total: Graded, userid: number, share: number, depth: number): GradeItem[] {
    const { name, category, parts = [] } = total;
    const isCourse = !category!.parent;
    const inside = isCourse ? depth : depth + 1;
    // Parts without a grade weigh nothing for this learner, so their share falls to the graded
    // ones. Shares therefore differ between learners.
    const weights = parts.map((part) => (reached(part, userid) === undefined ? 0 : part.weight));
    const all = sum(weights);
    const rows = parts.flatMap((part, index) => {
      // The `&&` keeps a weight of 0 from being divided, as `all` may be 0 as well. With a share
      // of 1 and weights 3, 1, 1 and 1 the parts get 0.5 and three times 0.167; a category passes
      // its own on in the same way.
      const partShare = weights[index] && (share * weights[index]) / all;
      return part.parts
        ? this.describeCategory(part, userid, partShare, inside)
        : [{ ...this.describe(part, userid, partShare), depth: inside }];
    });
    // A category without rows disappears completely, with its heading and total.
    if (!rows.length) {
      return [];
    }
    const itemname = escapeHtml(name);
    const heading = { ...NO_VALUES, id: category!.id, itemtype: 'category', depth, itemname, dimmed: false };
    const totalname = isCourse ? 'Course total' : `${itemname}: total`;
    rows.push({ ...this.describe(total, userid, share), itemname: totalname, depth: inside });
    return isCourse ? rows : [heading, ...rows];
  }

  /** `share` is the part of the course total that this decides. */
  private describe(graded: Graded, userid: number, share: number): Omit<GradeItem, 'depth'> {
    const { id, name, max, module } = graded;
    // Learners without a grade are left out of average and rank, while a 0 stays in, since `??`
    // replaces only null and undefined.
    const all = this.learners.flatMap((learner) => reached(graded, learner) ?? []);
    const own = reached(graded, userid);
    // The order of the spreads matters: the empty texts come first and are overwritten where there
    // is a value. Equal grades share a rank: for 0.9, 0.8 and 0.8 the ranks are 1, 2 and 2.
    return {
      id,
      itemtype: module ? 'mod' : graded.parts ? 'total' : 'manual',
      itemname: escapeHtml(name),
      module: module?.modname,
      cmid: module?.id,
      link: module && `${this.site.address}/mod/${module.modname}/view.php?id=${module.id}`,
      dimmed: module !== undefined && !isShown(this.site, module),
      ...NO_VALUES,
      range: typeof max === 'number' ? `0–${max}` : escapeHtml(`${max[0]}–${max.at(-1)}`),
      average: all.length ? percent(sum(all) / all.length) : '',
      ...(own !== undefined && {
        grade: escapeHtml(write(graded, userid)),
        feedback: graded.gradeOf(userid)?.feedback ?? '',
        percentage: percent(own),
        lettergrade: LETTERS.find(([from]) => own >= from)![1],
        rank: `${all.filter((other) => other > own).length + 1}/${all.length}`,
        weight: share ? percent(share) : '',
        contributiontocoursetotal: share ? percent(share * own) : '',
      }),
    };
  }
}

export function moduleGradesOf(
  site: SiteState,
  module: Module,
  userid: number,
  isForTeacher: boolean,
): ModuleGradeItem[] {
  return itemsOf(site, module).map((item) => {
    const { itemNumber, name, max, givenTo } = item;
    // A teacher gets the grades of `givenTo` where the item has it; everybody else, and items
    // without it, use `gradeOf`.
    const gradeOf = (isForTeacher && givenTo) || item.gradeOf;
    const { grade, feedback = '' } = gradeOf(userid) ?? {};
    return {
      id: idOf(module, item),
      itemNumber,
      name,
      grade,
      gradeformatted: write({ max, gradeOf }, userid),
      feedback,
    };
  });
}

function itemsOf(site: SiteState, module: Module): GradedItem[] {
  // Any feature may supply items for a kind of module; those that have none for it add nothing.
  return site.features.flatMap(({ grades }) => grades?.[module.modname]?.(site, module) ?? []);
}

function idOf({ id }: Module, { itemNumber }: GradedItem): number {
  // Item 1 of module 12 gets 120001. Item numbers have to stay below 10,000, or they would run
  // into the ids of the next module.
  return id * IDS_OF_A_MODULE + itemNumber;
}

/** What has no grade yet does not count. */
function sumUp(parts: readonly Graded[], userid: number): GivenGrade | undefined {
  // With nothing to count the result is undefined, not 0, which also avoids dividing by zero.
  // Weights 3 and 1 with 0.5 and 1 reached give 100 × 2.5 / 4, thus 62.5.
  const counted = parts.filter((part) => part.weight && reached(part, userid) !== undefined);
  const points = sum(counted.map((part) => part.weight * reached(part, userid)!));
  return counted.length ? { grade: (100 * points) / sum(counted.map(({ weight }) => weight)) } : undefined;
}

/** From 0 to 1; nothing while there is no grade. */
function reached({ max, gradeOf }: Pick<Graded, 'max' | 'gradeOf'>, userid: number): number | undefined {
  const given = gradeOf(userid);
  // Points are divided by the maximum: 17 of 20 is 0.85. On a scale the grade is a position that
  // starts at 1, so the lowest entry is 0 and the second of three 0.5.
  return given && (typeof max === 'number' ? given.grade / max : (given.grade - 1) / (max.length - 1));
}

function write({ max, gradeOf }: Pick<Graded, 'max' | 'gradeOf'>, userid: number): string {
  const given = gradeOf(userid);
  // Points are written as a number, a grade on a scale as the word at its position.
  return given ? (typeof max === 'number' ? round(given.grade) : max[given.grade - 1]) : '';
}

function percent(part: number): string {
  return `${round(100 * part)}%`;
}

function round(value: number): string {
  // One decimal place at most, and none for whole numbers: 72.083 becomes 72.1 and 17 stays 17.
  return String(Math.round(value * 10) / 10);
}

function sum(values: readonly number[]): number {
  return values.reduce((total, value) => total + value, 0);
}
