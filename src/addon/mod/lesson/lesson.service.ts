/*
 * Plays, reviews and reports on lessons, and decides from call to call whether the site or the
 * copy on the device answers. A retake runs from startRetake through fetchPageForRetake and
 * submitLessonPage to endRetake, tied together by its lesson id and retake number. Answers and the
 * end go through the sync service, which tries to store them before it sends them. The device
 * steps in when it is ahead of the site or the site is slow or silent, provided that it holds the
 * offline data. Reviews bypass that and need the site.
 */
import { Injectable, inject } from '@angular/core';
import type {
  Lesson,
  LessonAccess,
  LessonMenuPage,
  LessonOfflineData,
  LessonPageView,
  LessonRetakeStart,
  LessonStudent,
} from '@contract/lesson';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDates } from '@core/services/dates';
import { CoreError } from '@core/services/error';
import { CoreTimeUtilsProvider } from '@core/services/time-utils.service';
import { takesLong } from '@core/services/takes-long';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSiteClock } from '@core/sites/site-clock.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isTaken, isWaiting } from '@core/sync/row-state';
import { tryToStore } from '@platform/device-error';
import { AddonModLessonOfflinePlayer } from './lesson-offline-player.service';
import { AddonModLessonOfflineProvider } from './lesson-offline.service';
import { LESSON_EOL, findPage, takeStep } from './lesson-path';
import { AddonModLessonSite, listKey } from './lesson-site.service';
import { AddonModLessonSyncProvider, LESSON_COMPONENT } from './lesson-sync.service';
import type {
  AddonModLessonEolData,
  AddonModLessonOfflineRetake,
  AddonModLessonPageAttempt,
  AddonModLessonProcessPageResult,
  AddonModLessonReportOverview,
  AddonModLessonReportStudent,
  AddonModLessonRetakeData,
} from './lesson.records';
import { PASSWORD_TABLE } from './lesson.tables';

/** Seconds by which the clock of this device may be wrong. */
const LATE = 5;

/**
 * Here `retake` tells whether the lesson may be taken again, while in rows and access data it is a
 * number. A `timelimit` of 0 means that no time runs.
 */
type LessonPlace = Pick<Lesson, 'id' | 'retake' | 'timelimit'>;

export interface LessonStartOptions {
  /** Missing: from the beginning. */
  readonly pageId?: number;
  /**
   * A review is asked of the site alone: it neither starts on the device nor stores answers there.
   */
  readonly review?: boolean;
  /** What the site said when the retake began, for a page that opens again. */
  readonly started?: LessonRetakeStart;
}

/** Lessons, their pages and retakes. Without a network a lesson that was downloaded is played as the site would. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonProvider {
  static readonly COMPONENT = LESSON_COMPONENT;
  static readonly LESSON_EOL = LESSON_EOL;
  static readonly PASSWORD_TABLE = PASSWORD_TABLE.name;

  private readonly clock = inject(CoreSiteClock);
  private readonly dates = inject(CoreDates);
  private readonly lang = inject(CoreLangProvider);
  private readonly lessons = inject(AddonModLessonSite);
  private readonly offline = inject(AddonModLessonOfflineProvider);
  private readonly offlinePlayer = inject(AddonModLessonOfflinePlayer);
  private readonly sites = inject(CoreSitesProvider);
  private readonly sync = inject(AddonModLessonSyncProvider);
  private readonly timeUtils = inject(CoreTimeUtilsProvider);

  /**
   * Takes the id of the course module, which is not the id of the lesson that the other methods
   * expect.
   */
  fetchLessonOfModule(courseId: number, moduleId: number, siteId?: string): Promise<Lesson> {
    return this.lessons.findLesson(courseId, ({ coursemodule }) => coursemodule === moduleId, siteId);
  }

  fetchLessonInCourse(courseId: number, lessonId: number, siteId?: string): Promise<Lesson> {
    return this.lessons.findLesson(courseId, ({ id }) => id === lessonId, siteId);
  }

  /** What the user may do now, with what was done on this device since the site was reached. */
  async fetchAccessSummary(
    lesson: LessonPlace,
    siteId = this.sites.getCurrentSiteId(),
    options?: CoreReadOptions,
  ): Promise<LessonAccess> {
    const { id: lessonid, retake: mayRetake } = lesson;
    // When the device is ahead, what the site would say now is out of date anyway, so the cached
    // state will do. Options of the caller are spread later and win.
    const preferCache = await this.isAhead(lesson, siteId);
    const access = await this.lessons.readAccess(lessonid, siteId, { preferCache, ...options });
    // A password that is kept on the device counts as given, so the user is not asked twice.
    const askPassword = access.askPassword && !(await this.lessons.readPassword(lessonid, siteId));
    const rows = await this.offline.find({ lessonid }, siteId);
    // What the site said last may be older than a retake that has ended there.
    const last = rows.findLast((row) => isWaiting(row) || (isTaken(row) && row.finished));
    // On equal numbers the device wins. With retake 2 on the device, a site that says 2 is
    // overruled below, while one that says 3 has moved on and is believed.
    if (!last || last.retake < access.retake) {
      return { ...access, askPassword };
    }
    if (!last.finished) {
      const page = (await this.offline.getAttempts(last, siteId)).at(-1);
      // The learner goes on at the page to which the last answer led. An answer on page 12 with
      // newpageid 15 gives 15; with newpageid 0, where the device does not know the next page, it
      // gives 12. Without any answer the page the site saw last remains.
      const lastpageseen = page && page.newpageid > 0 ? page.newpageid : (page?.pageid ?? access.lastpageseen);
      return { ...access, askPassword, leftDuringTimed: true, lastpageseen, retake: last.retake };
    }
    // The ended retake still waits or is newer than what the site said, so the next one gets the
    // number after it: 2 becomes 3. Where the lesson allows only one and the user cannot manage
    // it, this message replaces the reasons of the site and keeps a second one from starting.
    const message = this.lang.instant('addon.mod_lesson.finishretakeoffline');
    return {
      ...access,
      askPassword,
      preventMessages: mayRetake || access.canManage ? access.preventMessages : [{ message }],
      leftDuringTimed: false,
      lastpageseen: 0,
      retake: last.retake + 1,
    };
  }

  /** Fails when the site does not take it. */
  async checkLessonPassword(lessonid: number, password: string, siteId?: string): Promise<void> {
    // An empty password fails here without a request.
    if (!password) {
      throw new CoreError('local', this.lang.instant('addon.mod_lesson.emptypassword'));
    }
    const site = await this.sites.getSite(siteId);
    try {
      await site.write('mod_lesson_check_password', { lessonid, password });
    } catch (error) {
      // Only a wrong password gets its own message. Any other error passes unchanged, so that a
      // missing network is not taken for a wrong password.
      const isWrong = CoreError.hasCode(error, 'invalidpassword');
      throw isWrong ? new CoreError('refused', this.lang.instant('addon.mod_lesson.loginfail')) : error;
    }
    // Saved only after the site has accepted it, since later calls send the saved password without
    // asking.
    await this.lessons.savePassword(lessonid, password, siteId);
  }

  async fetchMenuPages(lessonid: number, siteId?: string): Promise<LessonMenuPage[]> {
    const site = await this.sites.getSite(siteId);
    const args = { lessonid, password: await this.lessons.readPassword(lessonid, siteId) };
    return (await site.read('mod_lesson_get_menu_pages', args, this.lessons.cacheOf(lessonid, 'menu'))).lessonPages;
  }

  /** All that playing without a network needs. Nothing for a lesson that does not allow it. */
  fetchOfflineData(lessonId: number, siteId?: string): Promise<LessonOfflineData | undefined> {
    return this.lessons.readOfflineDataAnew(lessonId, siteId);
  }

  /**
   * What waits of a lesson that is about to be played. Nobody waits long for the site then, unless the time runs there, or
   * the device does not know the lesson.
   */
  async sendWaiting(lesson: LessonPlace, siteId: string): Promise<void> {
    // A failed sync must not keep the lesson from being played, so its error is dropped. What
    // could not be sent is looked at again by isAhead when the retake starts.
    const sending = this.sync.syncStored(lesson.id, siteId).catch(() => undefined);
    if ((await takesLong(sending)) && (await this.isOnDevice(lesson, siteId))) {
      // Rejects the wait inside the sync, which lets the await below end early. The request itself
      // goes on, and the sync service holds back the rest of that retake until it settles. Without
      // offline data, or with a time limit, the full wait remains.
      this.sync.overtake(lesson.id, siteId);
    }
    await sending;
  }

  async startRetake(
    lesson: LessonPlace,
    { pageId: pageid, review = false, started }: LessonStartOptions,
    siteId: string,
  ): Promise<LessonRetakeStart> {
    const { id: lessonid } = lesson;
    // With unsent work the site would count retakes wrongly, so the number has to come from the
    // device.
    if (!review && (await this.isAhead(lesson, siteId))) {
      return this.startOffline(lesson, siteId, pageid, started);
    }
    const site = await this.sites.getSite(siteId);
    const args = { lessonid, password: await this.lessons.readPassword(lessonid, siteId), pageid, review };
    const options = { outdates: this.lessons.cacheOf(lessonid, '').cacheKey };
    // A function and not a promise, because the call may have to be made a second time below.
    const begin = () => site.write('mod_lesson_start_retake', args, options);
    // Taken before the request, so that a start time the site sets in answer to it is not earlier,
    // apart from differences between the clocks.
    const asked = this.clock.timestamp();
    try {
      const beginning = begin();
      // Where the time runs, the site says since when.
      const mayGoOn = !lesson.timelimit && !review && (await takesLong(beginning));
      // Offline data is looked for only once the site has proved slow. Without it the code falls
      // through and waits for the same request.
      if (mayGoOn && (await this.lessons.findOfflineData(lessonid, siteId))) {
        const start = await this.startOffline(lesson, siteId, pageid, started);
        // Registers the pending start under the number chosen on the device, so that no answer of
        // this retake overtakes its beginning.
        this.sync.goOnWithout(beginning, { lessonid, retake: start.retake }, siteId);
        return start;
      }
      const first = await beginning;
      // The site repeats its answer to a beginning that was lost, whose time has run since.
      const isOld = lesson.timelimit && lesson.retake && !pageid && !review && first.starttime < asked - LATE;
      const start = isOld ? await begin() : first;
      await tryToStore(this.offline.forgetEarlier({ lessonid, retake: start.retake }, siteId));
      if (lesson.timelimit && !review) {
        // Whoever leaves it begins another one, maybe without a network.
        await this.keepState(lessonid, siteId, { retake: start.retake, leftDuringTimed: true });
      }
      return start;
    } catch (error) {
      // Only silence lets the device take over, and here also for a timed lesson. A refusal has to
      // reach the user, or a retake would begin that the site does not want.
      if (review || !CoreError.isSilence(error) || !(await this.lessons.findOfflineData(lessonid, siteId))) {
        throw error;
      }
      return this.startOffline(lesson, siteId, pageid, started);
    }
  }

  async fetchPageForRetake(
    row: AddonModLessonOfflineRetake,
    pageid: number,
    review: boolean,
    siteId: string,
  ): Promise<LessonPageView> {
    const { lessonid } = row;
    const last = (await this.offline.getAttempts(row, siteId)).at(-1);
    // Being ahead means that the last answer is unsent, an earlier retake waits, or a request for
    // this retake is still pending.
    const isAhead = !review && (last?.sent === false || (await this.sync.isAhead(row, siteId)));
    const known = isAhead && (await this.readPageOffline(row, pageid, siteId));
    if (known) {
      // The site does not know yet that the learner is there.
      return known;
    }
    const site = await this.sites.getSite(siteId);
    const options = this.lessons.cacheOf(lessonid, `page:${pageid}:${review}`);
    const args = { lessonid, pageid, password: await this.lessons.readPassword(lessonid, siteId), review };
    // Without this the read could be met from the cache with a page that was built before the
    // latest answer.
    await site.invalidateWsCacheForKey(options.cacheKey);
    const reading = site.read('mod_lesson_get_page', args, options);
    // A slow site is given up only if the device can show the page itself; otherwise the same
    // request is awaited below.
    const standIn = !review && (await takesLong(reading)) && (await this.readPageOffline(row, pageid, siteId));
    if (standIn) {
      return standIn;
    }
    try {
      const page = await reading;
      // The read may still return an old copy. A page built from the answers on the device is
      // preferred then, and the old copy serves only where that is impossible.
      return (site.whyOld(page) && !review && (await this.readPageOffline(row, pageid, siteId))) || page;
    } catch (error) {
      // The site may not know yet that the retake has begun. The first answer tells.
      const isUnknown = !last && CoreError.hasCode(error, 'finished');
      // With no answer stored, "finished" can mean the previous retake. Once there is one, the
      // same code is passed on as an error.
      const mayGoOn = !review && (isUnknown || CoreError.isSilence(error));
      const page = mayGoOn && (await this.readPageOffline(row, pageid, siteId));
      if (!page) {
        throw error;
      }
      return page;
    }
  }

  /** What the learner was told of their answer to the page, unless they have answered another one since. */
  async findOutcome(
    row: AddonModLessonOfflineRetake,
    pageid: number,
    siteId: string,
  ): Promise<AddonModLessonProcessPageResult | undefined> {
    const attempts = await this.offline.getAttempts(row, siteId);
    const last = attempts.at(-1);
    if (last?.pageid !== pageid) {
      return undefined;
    }
    // Where the site has not said anything about the answer, the result is worked out again from
    // the offline data.
    const outcome = last.outcome ?? (await this.tellOffline(row, attempts, last, siteId));
    // An outcome with a newpageid already leads to another page, so there is nothing to show on
    // this one.
    return outcome?.newpageid === undefined ? outcome : undefined;
  }

  /** @param row holds the answer as `typed` */
  async submitLessonPage(
    { typed, ...row }: AddonModLessonOfflineRetake,
    review: boolean,
    siteId: string,
  ): Promise<AddonModLessonProcessPageResult> {
    // The caller has to pass `typed`; without it this line throws.
    const { pageid, data } = typed!;
    const { lessonid } = row;
    if (review) {
      const site = await this.sites.getSite(siteId);
      const password = await this.lessons.readPassword(lessonid, siteId);
      return site.write('mod_lesson_submit_page', { lessonid, pageid, data: { ...data }, password, review });
    }
    const offlineData = await this.lessons.findOfflineData(lessonid, siteId);
    const page = offlineData && findPage(offlineData, pageid);
    const attempts = await this.offline.getAttempts(row, siteId);
    // Judged against the attempts made before this answer, so it has to happen before play stores
    // the new one. Without offline data, or for a page missing there, there is no step, and play
    // waits for the site however long it takes.
    const step = page && takeStep(offlineData, attempts, page, data);
    // One too many counts no more, but the site has to know of it: it opens the next page.
    if (step?.ignored === 'unanswered') {
      // Nothing is stored or sent in this case; the learner just gets told.
      return this.offlinePlayer.tellStep(offlineData!, attempts, pageid, step);
    }
    try {
      const answered = await this.sync.play({ ...row, typed: { ...typed!, step } }, siteId, !!step);
      const { newpageid = 0 } = answered.page!;
      // Only a positive id is a page to go on from. From page 12, newpageid 15 is kept as 15,
      // while 0 or a missing one keeps 12.
      const lastpageseen = newpageid > 0 ? newpageid : pageid;
      await this.keepState(lessonid, siteId, { retake: row.retake, leftDuringTimed: true, lastpageseen });
      return answered.page!;
    } catch (error) {
      if (!step || !isWaitingFor(error)) {
        throw error;
      }
      // The attempts are read again, because play has usually added this answer to them since the
      // first read.
      return this.offlinePlayer.tellStep(offlineData!, await this.offline.getAttempts(row, siteId), pageid, step);
    }
  }

  async endRetake(
    row: AddonModLessonOfflineRetake,
    outoftime: boolean,
    siteId: string,
  ): Promise<AddonModLessonEolData> {
    const { lessonid } = row;
    const finished = { ...row, finished: true, outoftime, timemodified: this.clock.timestamp() };
    // Read before play: a delivery that took too long goes on in the background and deletes the
    // attempts once the site has ended the retake, but tellEnd still needs them.
    const attempts = await this.offline.getAttempts(row, siteId);
    const data = await this.lessons.findOfflineData(lessonid, siteId);
    try {
      // With offline data the device can tell a result itself, so play stops waiting when the site
      // is slow.
      const { end } = await this.sync.play(finished, siteId, !!data);
      await this.keepState(lessonid, siteId);
      // The next one may be played without a network.
      this.lessons.readOfflineDataAnew(lessonid, siteId).catch(() => undefined);
      return end!;
    } catch (error) {
      if (!isWaitingFor(error)) {
        throw error;
      }
      // The end is stored and will be sent later. Without offline data no result can be worked
      // out, only that it happened offline.
      return data ? this.offlinePlayer.tellEnd(data, attempts, outoftime) : { offline: { value: true } };
    }
  }

  /** Nothing when nobody in the group has begun. */
  async fetchReportOverview(
    lessonid: number,
    groupid: number,
    siteId?: string,
  ): Promise<AddonModLessonReportOverview | undefined> {
    const site = await this.sites.getSite(siteId);
    const options = this.lessons.cacheOf(lessonid, `report:${groupid}`);
    const report = await site.read('mod_lesson_get_report', { lessonid, groupid }, options);
    return report.students.length ? report : undefined;
  }

  async fetchStudentReport(lessonId: number, userId: number, siteId?: string): Promise<AddonModLessonReportStudent> {
    // Group 0 is asked for, so this shares its cache entry with the overview of that group. An
    // empty report ends in the same error as an unknown user.
    const report = await this.fetchReportOverview(lessonId, 0, siteId);
    const student = report?.students.find(({ id }) => id === userId);
    if (!student) {
      throw new CoreError('local', this.lang.instant('addon.mod_lesson.cannotfinduser'), 'notfound');
    }
    const attempts = student.attempts.map((attempt) => ({ ...attempt, label: this.describeAttempt(attempt) }));
    return { ...student, attempts };
  }

  async fetchUserRetake(
    lessonid: number,
    retake: number,
    userid: number,
    siteId?: string,
  ): Promise<AddonModLessonRetakeData> {
    const site = await this.sites.getSite(siteId);
    const options = this.lessons.cacheOf(lessonid, `retake:${userid}:${retake}`);
    const { userstats, ...data } = await site.read('mod_lesson_get_retake', { lessonid, userid, retake }, options);
    const timetakenReadable = this.timeUtils.formatTime(userstats.timetaken);
    return { ...data, userstats: { ...userstats, timetakenReadable } };
  }

  async invalidateLessonData(courseId: number, lessonId?: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(listKey(courseId));
    if (lessonId !== undefined) {
      // Keys are matched by their beginning, so menu, pages, reports and retakes of the lesson go
      // together.
      await site.invalidateWsCacheForKeyStartingWith(this.lessons.cacheOf(lessonId, '').cacheKey);
    }
  }

  async logView(lessonid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).write('mod_lesson_log_view', { lessonid });
  }

  /** Without a network the lesson goes on from where the site saw the learner last. */
  private async keepState(lessonId: number, siteId: string, told?: Partial<LessonAccess>): Promise<void> {
    // Awaited before the refresh starts, so that these values cannot overwrite the newer ones of
    // the site. Failures of either are dropped, because the answer itself has already arrived.
    await (told && this.lessons.keepAccess(lessonId, told, siteId).catch(() => undefined));
    this.lessons.readAccessAnew(lessonId, siteId).catch(() => undefined);
  }

  /** Whether a lesson goes on from here, since the site does not know yet how far its learner is. */
  private async isAhead(lesson: LessonPlace, siteId: string): Promise<boolean> {
    // Asked without a retake number, so any waiting retake of the lesson counts. For a timed
    // lesson the result is false even then.
    return (await this.sync.isAhead({ lessonid: lesson.id }, siteId)) && this.isOnDevice(lesson, siteId);
  }

  private async isOnDevice({ id, timelimit }: LessonPlace, siteId: string): Promise<boolean> {
    // A time limit rules the device out here, since the site has to say since when the time runs.
    return !timelimit && !!(await this.lessons.findOfflineData(id, siteId));
  }

  /** A timed lesson that was left begins anew, as on the site. */
  private async startOffline(
    lesson: LessonPlace,
    siteId: string,
    pageid?: number,
    started?: LessonRetakeStart,
  ): Promise<LessonRetakeStart> {
    // A page that opens again keeps the number and times of its retake; a fresh start time would
    // give a timed learner the whole limit once more.
    if (started && pageid) {
      return { ...started, pageid };
    }
    const access = await this.fetchAccessSummary(lesson, siteId, { preferCache: true });
    // With a page id the learner returns to the retake that was left, so the number stays.
    const isAnew = lesson.timelimit && access.leftDuringTimed && !pageid;
    const starttime = this.clock.timestamp();
    // A timed lesson left in retake 1 starts as 2. With a start at 1000 and a limit of 600 it ends
    // at 1600; without a limit endTime is 0.
    return {
      retake: access.retake + Number(Boolean(isAnew)),
      pageid: pageid ?? access.firstpageid,
      starttime,
      endTime: lesson.timelimit && starttime + lesson.timelimit,
      messages: [],
    };
  }

  /** Nothing when the site has refused it. */
  private async tellOffline(
    row: AddonModLessonOfflineRetake,
    attempts: readonly AddonModLessonPageAttempt[],
    { pageid, data }: AddonModLessonPageAttempt,
    siteId: string,
  ): Promise<AddonModLessonProcessPageResult | undefined> {
    const stored = await this.offline.findRow(row, siteId);
    const offlineData = stored?.answer ? undefined : await this.lessons.findOfflineData(row.lessonid, siteId);
    const page = offlineData && findPage(offlineData, pageid);
    // The last attempt is the answer being judged, so it is left out of the history that takeStep
    // sees, just as when it was submitted.
    const step = page && takeStep(offlineData, attempts.slice(0, -1), page, data);
    return step && this.offlinePlayer.tellStep(offlineData!, attempts, pageid, step);
  }

  private async readPageOffline(
    row: AddonModLessonOfflineRetake,
    pageId: number,
    siteId: string,
  ): Promise<LessonPageView | undefined> {
    const data = await this.lessons.findOfflineData(row.lessonid, siteId);
    return data && this.offlinePlayer.showPage(data, await this.offline.getAttempts(row, siteId), pageId);
  }

  private describeAttempt({ try: retake, grade, timestart, timeend }: LessonStudent['attempts'][number]): string {
    // Times come in seconds, hence the factor for the date. A missing grade is shown as 0.
    const values = {
      retake,
      grade: grade ?? 0,
      timestart: this.dates.date(timestart * 1000).format(this.lang.instant('core.dfmediumdate')),
    };
    // Without an end there is no duration to show, so the short label is used.
    return timeend
      ? this.lang.instant('addon.mod_lesson.retakelabelfull', {
          ...values,
          duration: this.timeUtils.formatTime(timeend - timestart),
        })
      : this.lang.instant('addon.mod_lesson.retakelabelshort', values);
  }
}

/** Whether what was done stays on the device until the site is there again. */
function isWaitingFor(error: unknown): boolean {
  // Errors that are not a CoreError count as failures and are thrown on by the callers. The
  // silence that the sync service creates has the kind "unreachable" and so counts as waiting.
  return error instanceof CoreError && error.kind !== 'refused' && error.kind !== 'local';
}
