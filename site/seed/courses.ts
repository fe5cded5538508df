/*
 * Builds the school out of the plans: courses with their enrolments, entrances and groups, then
 * sections, then activities, and the files that belong to them. All of it happens in the
 * constructor, from course to section to lesson, and each step appends to the lists in records.
 * Ids come from the length of a list at that moment, so the order of the calls decides them and
 * nothing may be taken out of a list. Afterwards others can look up a lesson or section by name
 * and add more.
 */
import type { UnixSeconds } from '@contract/common';
import mime from 'mime';
import { SITE_CONTEXT, courseContext, moduleContext } from '../files';
import type { BaseRecords } from '../records';
import type { Module, Section } from '../records/courses';
import { AFTER_SCHOOL } from './after-school';
import { CATEGORIES, COURSES } from './course-plans';
import type { SeedFiles } from './files';
import { MAKERS_COURSE } from './makers-course';
import { drawCover } from './pictures';
import type { CoursePlan, LessonPlan, TopicPlan } from './plan';
import { HOME } from './site-home';
import { SLIDES } from './slides';
import { WEATHER_COURSE } from './weather-class';

/** The front page of the site is a course, too. */
const HOME_COURSE = 1;
const DAY = 24 * 60 * 60;
const WEEK = 7 * DAY;
const WELCOME = '<p>A small school on a hill, with a pond, a tower and a library that is never quite quiet.</p>';
/** Ids of activities are no ids of modules, so that nobody mistakes them. */
const FIRST_INSTANCE = 101;

type SchoolYear = Pick<
  BaseRecords,
  'categories' | 'courses' | 'enrolments' | 'entrances' | 'sections' | 'modules' | 'completions' | 'groups'
>;

/** The courses in the middle of the year. Features add what they keep about them. */
export class School {
  /**
   * Filled before the constructor's body runs, so the front page has its place as course 1 before
   * the first plan is added.
   */
  readonly records: SchoolYear = {
    categories: CATEGORIES.map(([name, description, parent], index) => ({
      id: index + 1,
      name,
      description,
      parent: categoryId(parent),
    })),
    courses: [
      {
        id: HOME_COURSE,
        fullname: 'Linden Hill School',
        summary: WELCOME,
        startdate: 0,
        enddate: 0,
        visible: 1,
        format: 'site',
        category: 0,
      },
    ],
    enrolments: [],
    entrances: [],
    sections: [],
    modules: [],
    completions: [],
    groups: [],
  };

  constructor(
    readonly files: SeedFiles,
    readonly now: UnixSeconds,
  ) {
    // Changing this order renumbers courses, sections and activities. The regular courses come
    // first, which makes biology 2 and mathematics 3.
    [...COURSES, ...AFTER_SCHOOL, WEATHER_COURSE].forEach((plan) => this.addCourse(plan));
    HOME.forEach((topic, index) => this.addSection(HOME_COURSE, index, topic));
    this.addCourse(MAKERS_COURSE);
    SLIDES.forEach((drawing, index) =>
      files.addPicture(SITE_CONTEXT, 'theme', 'slides', `slide${index + 1}.svg`, drawing),
    );
  }

  private addCourse(plan: CoursePlan): void {
    const { courses, enrolments, entrances, groups } = this.records;
    const courseid = courses.length + 1;
    courses.push({
      id: courseid,
      fullname: plan.fullname,
      summary: plan.summary,
      startdate: this.now + plan.from * WEEK,
      enddate: plan.to === undefined ? 0 : this.now + plan.to * WEEK,
      visible: plan.hidden ? 0 : 1,
      format: plan.format ?? 'topics',
      category: categoryId(plan.category),
    });
    this.files.addPicture(courseContext(courseid), 'course', 'overviewfiles', 'cover.svg', drawCover(...plan.cover));
    enrolments.push({ courseid, userid: plan.teacher, role: 'teacher' });
    enrolments.push(...plan.learners.map((userid) => ({ courseid, userid, role: 'student' as const })));
    for (const way of plan.ways ?? []) {
      // The defaults stand before the plan, so a way needs to state only what differs. One of type
      // self without more gets no password, 0 places, nobody in only and no price.
      entrances.push({ id: entrances.length + 1, courseid, password: '', places: 0, only: [], price: '', ...way });
    }
    for (const [name, userids] of Object.entries(plan.groups ?? {})) {
      groups.push({ id: groups.length + 1, courseid, name, userids });
    }
    plan.topics.forEach((topic, index) => this.addSection(courseid, index, topic));
  }

  private addSection(courseid: number, section: number, topic: TopicPlan): void {
    const added: Section = {
      id: this.records.sections.length + 1,
      courseid,
      section,
      name: topic.name,
      summary: topic.about ?? '',
      visible: topic.hidden ? 0 : 1,
      opens: topic.opens === undefined ? 0 : this.now + topic.opens * WEEK,
    };
    // Stored before its lessons are added, so that the next section cannot get the same id and the
    // lessons can refer to this one.
    this.records.sections.push(added);
    topic.lessons.forEach((lesson) => this.addLesson(added, lesson));
  }

  /** The activity of that name, and the section of that name. */
  findLesson(name: string): Module {
    // The first of that name in any course. The exclamation mark only quiets the type checker: an
    // unknown name gives undefined.
    return this.records.modules.find((module) => module.name === name)!;
  }

  findSection(name: string): Section {
    return this.records.sections.find((section) => section.name === name)!;
  }

  /** Adds an activity at the end of the section. */
  addLesson({ id: sectionid, courseid }: Section, lesson: LessonPlan): Module {
    const { modules } = this.records;
    const id = modules.length + 1;
    // "Draw a food web" is the third lesson of the first course: id 3, instance 103, due in 5
    // days. Its after becomes 2, the id of the water sample. Only lessons added earlier to the
    // same course are searched; no match gives 0.
    const module: Module = {
      id,
      courseid,
      sectionid,
      instance: FIRST_INSTANCE + modules.length,
      modname: lesson.type,
      name: lesson.name,
      description: this.describe(lesson, moduleContext(id)),
      visible: lesson.visible ?? 1,
      visibleoncoursepage: lesson.visibleoncoursepage ?? 1,
      tracking: lesson.tracking ?? 0,
      due: lesson.due === undefined ? 0 : this.now + lesson.due * DAY,
      after: modules.find((other) => other.courseid === courseid && other.name === lesson.after)?.id ?? 0,
      groupmode: lesson.groupmode ?? 0,
      timemodified: this.now,
    };
    modules.push(module);
    const place = [moduleContext(id), `mod_${lesson.type}`, 'content'] as const;
    if (lesson.text) {
      this.files.add(...place, 'index.html', 'text/html', lesson.text);
    }
    this.addContents(module, lesson.contents ?? {});
    if (lesson.picture) {
      this.files.addPicture(...place, 'picture.svg', drawCover(lesson.picture, '#d9e2ec'));
    }
    return module;
  }

  /** Adds what the activity consists of. */
  addContents({ id, modname }: Module, contents: NonNullable<LessonPlan['contents']>): void {
    for (const [path, content] of Object.entries(contents)) {
      // The type follows from the ending of the path, so each path needs an ending that mime
      // knows; for others it returns null.
      this.files.add(moduleContext(id), `mod_${modname}`, 'content', path, mime.getType(path)!, content);
    }
  }

  /** The description with the full addresses of its files. */
  private describe({ type, about = '', files = [] }: LessonPlan, contextid: number): string {
    const text = about.replaceAll('@@site@@', this.files.address);
    // Stores each file and puts its address into the text, which passes from one file to the next.
    // Files that the text does not mention are stored as well.
    return files.reduce((html, { filename, mimetype, content }) => {
      const address = this.files.add(contextid, `mod_${type}`, 'intro', filename, mimetype, content);
      // In markup an ampersand is written as &amp;, so the name has to be escaped before it is
      // searched: "pond map & paths.svg" appears as "pond map &amp; paths.svg".
      return html.replaceAll(`@@files@@/${filename.replaceAll('&', '&amp;')}`, address);
    }, text);
  }
}

function categoryId(name?: string): number {
  // Ids are places counted from 1: "Life sciences" is 2. Without a match findIndex gives -1, so no
  // name, or one that is not in the list, becomes 0.
  return CATEGORIES.findIndex(([other]) => other === name) + 1;
}
