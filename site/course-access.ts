import { escapeHtml } from './escape-html';
import { refuse } from './failure';
import type { Account } from './records/accounts';
import type { Course, Enrolment, Module, Section } from './records/courses';
import type { SiteState } from './state';

export interface Visitor {
  readonly site: SiteState;
  readonly account: Account;
  /** The call would change something, which guests may not. */
  readonly isChange?: boolean;
  /** What the site answered when the same work came before, with other content. */
  readonly earlier?: object;
}

/** Nothing for those who are not in the course. */
export function roleIn({ site, account }: Visitor, courseid: number): Enrolment['role'] | undefined {
  return site.records.enrolments.find((own) => own.userid === account.id && own.courseid === courseid)?.role;
}

/** The course, for those who may come in. */
export function enterCourse(visitor: Visitor, courseid: number): Course {
  const course = visitor.site.records.courses.find(({ id }) => id === courseid);
  if (!course) {
    refuse('notfound', 'There is no such course.');
  }
  if (!mayVisit(visitor, course)) {
    refuse('nopermission', 'You are not in this course.');
  }
  return course;
}

/** Whether the user is in the course, or comes in as a guest. The site home is everybody's. */
export function mayVisit(visitor: Visitor, { id: courseid, visible }: Course): boolean {
  const { settings, records } = visitor.site;
  const role = roleIn(visitor, courseid);
  if (courseid === settings.sitehomeid || role === 'teacher') {
    return true;
  }
  const letsGuestsIn = records.entrances.some(
    (entrance) => entrance.courseid === courseid && entrance.type === 'guest' && !entrance.password,
  );
  return visible === 1 && (role !== undefined || (letsGuestsIn && !visitor.isChange));
}

/** Whether the user only looks around in the course. Nobody is a guest on the site home. */
export function isGuest(visitor: Visitor, courseid: number): boolean {
  return !roleIn(visitor, courseid) && courseid !== visitor.site.settings.sitehomeid;
}

/** Teachers see what is hidden, too. An activity is hidden with its section. */
export function maySee(visitor: Visitor, item: Section | Module): boolean {
  return isShown(visitor.site, item) || roleIn(visitor, item.courseid) === 'teacher';
}

/** Whether it is there for learners. */
export function isShown({ records }: SiteState, item: Section | Module): boolean {
  const section = 'sectionid' in item && records.sections.find(({ id }) => id === item.sectionid);
  return item.visible === 1 && (!section || section.visible === 1);
}

/** Why learners may not enter yet; empty when they may. */
export function restrictionOf({ site, account }: Visitor, item: Section | Module): string {
  const { completions, modules } = site.records;
  if ('opens' in item) {
    if (item.opens <= site.now()) {
      return '';
    }
    const day = new Date(item.opens * 1000).toLocaleDateString('en-GB', { dateStyle: 'long' });
    return `<p>Opens on <strong>${day}</strong>.</p>`;
  }
  if (!item.after) {
    return '';
  }
  const first = modules.find(({ id }) => id === item.after);
  const isDone = completions.some(
    ({ moduleid, userid, state }) => moduleid === item.after && userid === account.id && state > 0,
  );
  return first && !isDone ? `<p>First complete <strong>${escapeHtml(first.name)}</strong>.</p>` : '';
}

/** Whether the user may open it: restrictions hold for learners only. */
export function mayEnter(visitor: Visitor, item: Section | Module): boolean {
  const isTeacher = roleIn(visitor, item.courseid) === 'teacher';
  return isTeacher || (item.visible === 1 && restrictionOf(visitor, item) === '');
}

export function mayOpen(visitor: Visitor, module: Module): boolean {
  const section = visitor.site.records.sections.find(({ id }) => id === module.sectionid)!;
  return mayEnter(visitor, section) && mayEnter(visitor, module);
}

/** The activity with the id of its own, for those who may open it. */
export function openActivity(visitor: Visitor, modname: string, instance: number): Module {
  const { modules } = visitor.site.records;
  return open(
    visitor,
    modules.find((other) => other.instance === instance && other.modname === modname),
  );
}

/** The same by the id of its module. */
export function openModule(visitor: Visitor, moduleid: number): Module {
  return open(
    visitor,
    visitor.site.records.modules.find(({ id }) => id === moduleid),
  );
}

function open(visitor: Visitor, module?: Module): Module {
  if (!module) {
    refuse('notfound', 'There is no such activity.');
  }
  enterCourse(visitor, module.courseid);
  if (!mayOpen(visitor, module)) {
    refuse('notopen', 'You may not open this activity yet.');
  }
  return module;
}

/** Records the view of an activity, which completes it when the site decides on that. */
export function recordView(visitor: Visitor, module: Module, name: string, args: object): void {
  const { site, account } = visitor;
  site.records.views.push({ function: name, userid: account.id, args, time: site.now() });
  if (module.tracking === 2) {
    setCompletion(visitor, module, 1);
  }
}

/** Of guests the site keeps nothing. */
export function setCompletion(visitor: Visitor, module: Module, state: 0 | 1 | 2 | 3): void {
  const { site, account } = visitor;
  const { completions } = site.records;
  if (isGuest(visitor, module.courseid)) {
    return;
  }
  const known = completions.find(({ moduleid, userid }) => moduleid === module.id && userid === account.id);
  if (known) {
    const time = known.state === state ? known.time : site.now();
    Object.assign(known, { state, time, overrideby: undefined });
  } else {
    completions.push({ moduleid: module.id, userid: account.id, state, time: site.now() });
  }
}
