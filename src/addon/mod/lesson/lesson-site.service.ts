import { Injectable, inject } from '@angular/core';
import type { Lesson, LessonAccess, LessonOfflineData, LessonPageResult } from '@contract/lesson';
import { findActivity } from '@core/course/find-activity';
import { CoreError } from '@core/services/error';
import { takesLong } from '@core/services/takes-long';
import type { CoreReadOptions } from '@core/sites/site-cache';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { tryToStore } from '@platform/device-error';
import { Secrets } from '@platform/secrets';
import { AddonModLessonHelperProvider } from './lesson-helper.service';
import type { AddonModLessonEolData, AddonModLessonOfflineRetake, AddonModLessonPageAttempt } from './lesson.records';
import { PASSWORD_TABLE } from './lesson.tables';

/** Whatever is answered changes what the site says of the lesson. */
const CACHE = 'AddonModLesson:';
/** The pages themselves stay as they are. */
const OFFLINE_CACHE = 'AddonModLessonOffline:';

type Place = Pick<AddonModLessonOfflineRetake, 'lessonid' | 'retake' | 'timemodified'>;

/** What the site is asked and told about retakes, with the password that it took. */
@Injectable({ providedIn: 'root' })
export class AddonModLessonSite {
  private readonly helper = inject(AddonModLessonHelperProvider);
  private readonly secrets = inject(Secrets);
  private readonly sites = inject(CoreSitesProvider);
  /** Passwords for which the device had no room, by database and lesson. */
  private readonly unstored = new Map<string, string>();

  cacheOf(lessonId: number, part: string) {
    return { cacheKey: `${CACHE}${lessonId}:${part}`, getCacheUsingCacheKey: true };
  }

  async findLesson(courseId: number, isWanted: (lesson: Lesson) => boolean, siteId?: string): Promise<Lesson> {
    const site = await this.sites.getSite(siteId);
    const args = { courseids: [courseId] };
    const options = { cacheKey: listKey(courseId) };
    const { lessons } = await site.readShared('mod_lesson_get_lessons_by_courses', args, options);
    return findActivity(lessons, isWanted);
  }

  async readAccess(lessonid: number, siteId?: string, options?: CoreReadOptions): Promise<LessonAccess> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_lesson_get_access', { lessonid }, { ...this.cacheOf(lessonid, 'access'), ...options });
  }

  /** The site knows best how far the learner is. */
  async readAccessAnew(lessonid: number, siteId?: string): Promise<LessonAccess> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(this.cacheOf(lessonid, 'access').cacheKey);
    return this.readAccess(lessonid, siteId);
  }

  /** What it has told with its answer to something else. The network may go before it is asked again. */
  async keepAccess(lessonid: number, told: Partial<LessonAccess>, siteId: string): Promise<void> {
    const place = this.cacheOf(lessonid, 'access');
    const access = await this.readAccess(lessonid, siteId, { preferCache: true });
    const site = await this.sites.getSite(siteId);
    await site.keepAnswers('mod_lesson_get_access', [{ ...place, args: { lessonid }, answer: { ...access, ...told } }]);
    await site.invalidateWsCacheForKey(place.cacheKey);
  }

  /** All that playing without a network needs. Nothing for a lesson that does not allow it. */
  async readOfflineData(
    lessonid: number,
    siteId?: string,
    options?: CoreReadOptions,
  ): Promise<LessonOfflineData | undefined> {
    const site = await this.sites.getSite(siteId);
    const place = { cacheKey: `${OFFLINE_CACHE}${lessonid}`, getCacheUsingCacheKey: true };
    try {
      return await this.withPassword(lessonid, siteId, (password) =>
        site.read('mod_lesson_get_offline_data', { lessonid, password }, { ...place, ...options }),
      );
    } catch (error) {
      if (CoreError.hasCode(error, 'nopermission')) {
        return undefined;
      }
      throw error;
    }
  }

  async readOfflineDataAnew(lessonId: number, siteId?: string): Promise<LessonOfflineData | undefined> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(`${OFFLINE_CACHE}${lessonId}`);
    return this.readOfflineData(lessonId, siteId);
  }

  /** What the device has of it, whatever its age. A first answer may still be on its way. */
  async findOfflineData(lessonId: number, siteId?: string): Promise<LessonOfflineData | undefined> {
    const reading = this.readOfflineData(lessonId, siteId, { preferCache: true }).catch(() => undefined);
    return (await takesLong(reading)) ? undefined : reading;
  }

  async submitPage(
    { lessonid, retake, pageid, data, timemodified, callid }: AddonModLessonPageAttempt,
    siteId?: string,
  ): Promise<LessonPageResult> {
    const site = await this.sites.getSite(siteId);
    const args = { lessonid, pageid, data: { ...data }, review: false, retake, timemodified };
    const options = { callid, outdates: `${CACHE}${lessonid}:` };
    return this.withPassword(lessonid, siteId, (password) =>
      site.write('mod_lesson_submit_page', { ...args, password }, options),
    );
  }

  async finishRetake(
    { lessonid, retake, timemodified }: Place,
    outoftime: boolean,
    siteId: string | undefined,
    callid: string,
  ): Promise<AddonModLessonEolData> {
    const site = await this.sites.getSite(siteId);
    const args = { lessonid, outoftime, retake, timemodified };
    const options = { callid, outdates: `${CACHE}${lessonid}:` };
    const end = await this.withPassword(lessonid, siteId, (password) =>
      site.write('mod_lesson_finish_retake', { ...args, password }, options),
    );
    return this.helper.readEnd(end);
  }

  async savePassword(lessonid: number, password: string, siteId?: string): Promise<void> {
    const database = await this.sites.getSiteDb(siteId);
    const store = async () => {
      await database.insertRecord(PASSWORD_TABLE.name, { lessonid, password: await this.secrets.encrypt(password) });
    };
    this.unstored.set(`${database.name} ${lessonid}`, (await tryToStore(store())) ? '' : password);
  }

  /** Nothing when none was taken yet. */
  async readPassword(lessonid: number, siteId?: string): Promise<string | undefined> {
    const database = await this.sites.getSiteDb(siteId);
    const [stored] = await database.getRecords<{ password: string }>(PASSWORD_TABLE.name, { lessonid });
    const unstored = this.unstored.get(`${database.name} ${lessonid}`);
    return unstored || (stored && (await this.secrets.decrypt(stored.password))) || undefined;
  }

  /** One that the site does not take any more is forgotten, so that the lesson asks for the new one. */
  private async withPassword<Answer>(
    lessonid: number,
    siteId: string | undefined,
    call: (password?: string) => Promise<Answer>,
  ): Promise<Answer> {
    try {
      return await call(await this.readPassword(lessonid, siteId));
    } catch (error) {
      await (CoreError.isRefusal(error, ['invalidpassword']) && this.savePassword(lessonid, '', siteId));
      throw error;
    }
  }
}

export function listKey(courseId: number): string {
  return `AddonModLessons:${courseId}`;
}
