/*
 * Answers the calls about lessons, from entering and taking one page by page to reports, grades
 * and offline data. Calls that work with pages hand the password to openLesson each time, while
 * those about access and reports go through enterLesson, which takes none. The rules for retakes,
 * marking and reports live in the modules beside this one; here their results are put into the
 * shape of each answer.
 */
import type { Lesson } from '@contract/lesson';
import { z } from 'zod';
import { listsActivities, logsViews } from '../../activities';
import { refuse } from '../../failure';
import { learners } from '../../file-access';
import { fileRecord, moduleContext } from '../../files';
import { type UserCall, id, text } from '../../functions/define';
import type { KeepingFeature } from '../feature';
import { drawPage } from './draw';
import { jumpOf } from './marking';
import type { StoredLesson, StoredRetake } from './records';
import { describeReport, describeRetake } from './report';
import {
  answerPage,
  bestGrade,
  checkPassword,
  describePage,
  endTime,
  enterLesson,
  findFinished,
  findLesson,
  findOpen,
  finishRetake,
  isTeacher,
  mayBegin,
  needsPassword,
  nextOf,
  openLesson,
  retakesOf,
  reviewPage,
  startRetake,
  viewPage,
} from './retakes';
import { seedLessons } from './seed';

/**
 * These four are shared by the parameters below. Answers that take one of them rename it, for
 * example to "given" or "page", so that it does not hide the schema.
 */
const password = text.optional();
const pageid = z.int();
const retake = z.int().positive().optional();
const timemodified = id.optional();

export const lessonFeature: KeepingFeature<{ lessons: StoredLesson[]; lessonRetakes: StoredRetake[] }> = {
  functions: {
    mod_lesson_get_lessons_by_courses: listsActivities('lesson', 'lessons', ({ id: lessonid, coursemodule }, call) =>
      describeLesson(call, findLesson(call.site, lessonid), coursemodule),
    ),

    mod_lesson_get_access: {
      params: { lessonid: id },
      answer({ lessonid }, call) {
        const lesson = enterLesson(call, lessonid);
        const open = findOpen(call, lesson);
        // 0 stands for a lesson without pages.
        const first = lesson.pages[0]?.id ?? 0;
        // Somebody with an open retake may go on with it, even if no further one may begin.
        const isOver = !open && !mayBegin(call, lesson);
        return {
          preventMessages: isOver
            ? [{ message: '<p>You have finished this lesson. It can be taken only once.</p>' }]
            : [],
          askPassword: needsPassword(call, lesson),
          canManage: isTeacher(call, lesson),
          canViewReports: isTeacher(call, lesson),
          leftDuringTimed: open !== undefined && (lesson.settings.timelimit > 0 || open.lastpage !== first),
          lastpageseen: open?.lastpage ?? 0,
          firstpageid: first,
          retake: open?.retake ?? retakesOf(call.site, lesson, call.account.id).length + 1,
        };
      },
    },

    mod_lesson_check_password: {
      params: { lessonid: id, password: text },
      answer({ lessonid, password: given }, call) {
        // The result is not used, so a wrong password can show only as an error thrown by
        // checkPassword. Reaching the next line means that it was accepted.
        checkPassword(enterLesson(call, lessonid), given);
        return { status: true };
      },
    },

    mod_lesson_start_retake: {
      params: { lessonid: id, password, pageid: pageid.optional(), review: z.boolean() },
      answer({ lessonid, password: given, pageid: page, review }, call) {
        const lesson = openLesson(call, lessonid, given);
        // Has to come before the retake starts: an empty lesson must not leave one behind, and
        // pages[0] below relies on there being a page.
        if (!lesson.pages.length) {
          refuse('notfound', 'This lesson has no pages yet.');
        }
        // A review looks at a finished retake and starts nothing. That is also why its endTime
        // below is 0, whatever the time limit.
        const own = review ? findFinished(call, lesson) : startRetake(call, lesson, page);
        return {
          retake: own.retake,
          pageid: page ?? lesson.pages[0].id,
          starttime: own.timestart,
          endTime: review ? 0 : endTime(lesson, own),
          messages: isTeacher(call, lesson)
            ? [{ message: '<p>You look at this lesson as a teacher. Nothing is graded.</p>' }]
            : [],
        };
      },
    },

    mod_lesson_get_menu_pages: {
      params: { lessonid: id, password },
      answer({ lessonid, password: given }, call) {
        // All pages are returned, also those outside the menu; displayinmenublock tells them
        // apart.
        const { pages } = openLesson(call, lessonid, given);
        return {
          lessonPages: pages.map(({ id: page, title, isInMenu }) => ({
            id: page,
            title,
            display: true,
            displayinmenublock: isInMenu,
          })),
        };
      },
    },

    mod_lesson_get_page: {
      params: { lessonid: id, pageid, password, review: z.boolean() },
      answer: ({ lessonid, pageid: page, password: given, review }, call) =>
        viewPage(call, openLesson(call, lessonid, given), page, review),
    },

    mod_lesson_submit_page: {
      params: {
        lessonid: id,
        pageid,
        data: z.record(text, text),
        password,
        review: z.boolean(),
        retake,
        timemodified,
      },
      // origin collects what is not named before it, which is retake and timemodified. A new
      // parameter has to be named here, or it ends up in origin as well.
      answer({ lessonid, pageid: page, data, password: given, review, ...origin }, call) {
        const lesson = openLesson(call, lessonid, given);
        // A review goes its own way and gets no origin.
        return review ? reviewPage(call, lesson, page, data) : answerPage(call, lesson, page, data, origin);
      },
    },

    mod_lesson_finish_retake: {
      params: { lessonid: id, outoftime: z.boolean(), password, retake, timemodified },
      // As in mod_lesson_submit_page, origin holds just retake and timemodified.
      answer: ({ lessonid, outoftime, password: given, ...origin }, call) =>
        finishRetake(call, openLesson(call, lessonid, given), outoftime, origin),
    },

    mod_lesson_get_report: {
      params: { lessonid: id, groupid: id },
      answer: ({ lessonid, groupid }, call) => describeReport(call, enterLesson(call, lessonid), groupid),
    },

    mod_lesson_get_retake: {
      params: { lessonid: id, userid: id, retake: z.int().positive() },
      answer: ({ lessonid, userid, retake: number }, call) =>
        describeRetake(call, enterLesson(call, lessonid), userid, number),
    },

    mod_lesson_get_offline_data: {
      params: { lessonid: id, password },
      answer({ lessonid, password: given }, call) {
        const lesson = openLesson(call, lessonid, given);
        const { maxattempts, minquestions, customscoring, ongoing, allowoffline } = lesson.settings;
        // Checked after openLesson, so whoever may not open the lesson is turned away for that
        // reason first.
        if (!allowoffline) {
          refuse('nopermission', 'This lesson needs a connection.');
        }
        const open = findOpen(call, lesson);
        // The number of the open retake or, without one, of the next: after two finished retakes
        // it is 3. mod_lesson_get_access counts in the same way, and the two have to agree.
        const number = open?.retake ?? retakesOf(call.site, lesson, call.account.id).length + 1;
        // jumpOf needs to know whose retake it is, and the next one may not be stored yet, so user
        // and number stand in for it. The jumps are worked out ahead and sent along with the
        // answers.
        const own = { userid: call.account.id, retake: number };
        return {
          maxattempts,
          minquestions,
          customscoring,
          ongoing,
          pages: lesson.pages.map((page) => ({
            page: describePage(page),
            pagecontent: drawPage(page),
            nextpageid: nextOf(lesson, page.id),
            answers: page.answers.map((way) => ({ ...way, jumpto: jumpOf(way, own) })),
          })),
          seenpages: open?.seen ?? [],
        };
      },
    },

    mod_lesson_log_view: logsViews('lesson', 'lessonid'),
  },

  grades: {
    lesson: (site, { instance, name }) => {
      const lesson = findLesson(site, instance);
      // Compares with undefined, because 0 is a grade too. Who has no grade yet gets undefined
      // instead of an object.
      const gradeOf = (userid: number) => {
        const grade = bestGrade(site, lesson, userid);
        return grade === undefined ? undefined : { grade };
      };
      // A practice lesson has no grade item at all, rather than an empty one.
      return lesson.settings.practice ? [] : [{ itemNumber: 0, name, max: 100, gradeOf }];
    },
  },

  files: { 'mod_lesson/mediafile': learners },

  seed: seedLessons,
};

/**
 * Adds the part of a lesson that comes from its settings. The fields left out of the type are not
 * filled in here.
 */
function describeLesson(
  { site }: UserCall,
  { settings }: StoredLesson,
  moduleid: number,
): Omit<Lesson, 'id' | 'coursemodule' | 'course' | 'name' | 'intro' | 'introfiles'> {
  // In the settings, retake says whether the lesson may be taken again; elsewhere in these calls
  // it is the number of an attempt.
  const { slideshow, width, height, progressbar, timelimit, retake: mayRetake, displayMenu } = settings;
  // Files belong to the context of the module, not to the lesson's id, hence the moduleid. The
  // first match is taken, and without one mediaFile stays undefined.
  const media = site.records.files.find(
    ({ contextid, area }) => contextid === moduleContext(moduleid) && area === 'mediafile',
  );
  const mediaFile = media && fileRecord(site, media);
  return { slideshow, width, height, progressbar, timelimit, retake: mayRetake, displayMenu, mediaFile };
}
