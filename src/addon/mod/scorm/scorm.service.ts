import { Injectable, inject } from '@angular/core';
import type { Sco, Scorm, ScormElements, ScormFunctions } from '@contract/scorm';
import { findActivity } from '@core/course/find-activity';
import type { CoreSite } from '@core/sites/site';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { isRefused, isTaken } from '@core/sync/row-state';
import type { AddonModScormTrack } from './runtime-model';
import { AddonModScormOfflineProvider } from './scorm-offline.service';
import { START_TIME, rateAttempt } from './scorm-rules';
import type {
  AddonModScormAttemptCount,
  AddonModScormOfflineAttempt,
  AddonModScormSnapshot,
  AddonModScormUserData,
} from './scorm.records';

/** No attempt has this number, so the site answers with what each new one begins with. */
const NEW_ATTEMPT = 0;

/** Packages that keep score: on the site, and what this device has of them. */
@Injectable({ providedIn: 'root' })
export class AddonModScormProvider {
  static readonly COMPONENT = 'AddonModScorm';

  private readonly offline = inject(AddonModScormOfflineProvider);
  private readonly sites = inject(CoreSitesProvider);

  async getScorm(courseId: number, moduleId: number, siteId?: string): Promise<Scorm> {
    const site = await this.sites.getSite(siteId);
    const options = { cacheKey: listKey(courseId) };
    const { scorms } = await site.readShared('mod_scorm_get_scorms_by_courses', { courseids: [courseId] }, options);
    return findActivity(scorms, ({ coursemodule }) => coursemodule === moduleId);
  }

  async getScos(scormid: number, siteId?: string): Promise<ScormFunctions['mod_scorm_get_scos']['answer']> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_scorm_get_scos', { scormid }, { cacheKey: scormKey(scormid) });
  }

  /** Those that the site has. */
  async getAttempts(scormid: number, siteId?: string): Promise<ScormFunctions['mod_scorm_get_attempts']['answer']> {
    const site = await this.sites.getSite(siteId);
    return site.read('mod_scorm_get_attempts', { scormid }, { cacheKey: scormKey(scormid) });
  }

  async getAttemptCount(scorm: Pick<Scorm, 'id' | 'grademethod'>, siteId?: string): Promise<AddonModScormAttemptCount> {
    const [{ attempts, grade }, { scos }] = await Promise.all([
      this.getAttempts(scorm.id, siteId),
      this.getScos(scorm.id, siteId),
    ]);
    return { online: attempts, offline: await this.getOfflineAttempts(scorm, scos, siteId), grade };
  }

  async getOfflineAttempts(
    { id: scormid, grademethod }: Pick<Scorm, 'id' | 'grademethod'>,
    scos: readonly Sco[],
    siteId?: string,
  ): Promise<AddonModScormAttemptCount['offline']> {
    const rows = await this.offline.find({ scormid }, siteId);
    return rows.map((row) => {
      const snapshot = row.snapshot ?? {};
      const state = { isSent: isTaken(row), isRefused: isRefused(row) };
      return { number: row.attempt, ...state, snapshot, ...rateAttempt(grademethod, scos, snapshot) };
    });
  }

  /** What the parts of the attempt begin with. */
  async getScormUserData(scormid: number, attempt: number, siteId?: string): Promise<AddonModScormUserData> {
    const site = await this.sites.getSite(siteId);
    const [row] = await this.offline.find({ scormid, attempt }, siteId);
    if (!row) {
      return this.readUserData(site, scormid, attempt);
    }
    return mergeValues(await this.readUserData(site, scormid, NEW_ATTEMPT), row.snapshot ?? {});
  }

  getNewUserData(scormid: number, siteId?: string): Promise<AddonModScormUserData> {
    return this.getScormUserData(scormid, NEW_ATTEMPT, siteId);
  }

  async sendTracks(
    scoid: number,
    attempt: number,
    tracks: readonly AddonModScormTrack[],
    siteId: string,
    callid: string,
  ): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.write('mod_scorm_save_tracks', { scoid, attempt, tracks: [...tracks] }, { callid });
  }

  /**
   * The number under which the site takes an attempt that began here. It may have another one of the same number by now,
   * from another device, and it may have this one, when only its answer was lost.
   */
  async findNumber({ scormid, attempt, snapshot }: AddonModScormOfflineAttempt, siteId: string): Promise<number> {
    const site = await this.sites.getSite(siteId);
    await this.invalidateAllScormData(scormid, siteId);
    const { attempts } = await this.getAttempts(scormid, siteId);
    const numbers = attempts.map(({ number }) => number);
    for (const number of numbers.filter((other) => other >= attempt)) {
      const data = await this.readUserData(site, scormid, number);
      const isSame = ([id, { userdata }]: [string, { userdata: ScormElements }]) =>
        userdata[START_TIME] !== undefined && userdata[START_TIME] === snapshot[Number(id)]?.[START_TIME];
      if (Object.entries(data).some(isSame)) {
        return number;
      }
    }
    return numbers.includes(attempt) ? Math.max(...numbers) + 1 : attempt;
  }

  /** What the site has of the attempt now. Fails when it does not answer. */
  async readSnapshot(scormid: number, attempt: number, siteId: string): Promise<AddonModScormSnapshot> {
    const site = await this.sites.getSite(siteId);
    return site.requireNewAnswers(async () => {
      await this.invalidateAllScormData(scormid, siteId);
      return takeSnapshot(await this.readUserData(site, scormid, attempt));
    });
  }

  /** What the screens show of the package and of this attempt. */
  async readAnew(scormid: number, attempt: number, siteId: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await this.invalidateAllScormData(scormid, siteId);
    await Promise.all([this.getAttempts(scormid, siteId), this.readUserData(site, scormid, attempt)]);
  }

  /** The next reading asks the site for the attempts and their values. */
  async invalidateAllScormData(scormid: number, siteId?: string): Promise<void> {
    await (await this.sites.getSite(siteId)).invalidateWsCacheForKey(scormKey(scormid));
  }

  async invalidateContent(courseId: number, scormid?: number, siteId?: string): Promise<void> {
    const site = await this.sites.getSite(siteId);
    await site.invalidateWsCacheForKey(listKey(courseId));
    await (scormid === undefined ? undefined : this.invalidateAllScormData(scormid, siteId));
  }

  async logView(scormid: number): Promise<void> {
    await (await this.sites.getSite()).write('mod_scorm_log_view', { scormid });
  }

  private async readUserData(site: CoreSite, scormid: number, attempt: number): Promise<AddonModScormUserData> {
    const options = { cacheKey: scormKey(scormid) };
    const { scos } = await site.read('mod_scorm_get_user_data', { scormid, attempt }, options);
    return Object.fromEntries(scos.map(({ scoid, ...data }) => [scoid, data]));
  }
}

export function takeSnapshot(data: AddonModScormUserData): AddonModScormSnapshot {
  return Object.fromEntries(Object.entries(data).map(([id, { userdata }]) => [id, userdata]));
}

/** The parts of a new attempt with these values. */
export function mergeValues(data: AddonModScormUserData, snapshot: AddonModScormSnapshot): AddonModScormUserData {
  const merge = ([id, { defaultdata }]: [string, { defaultdata: ScormElements }]) => {
    const userdata = snapshot[Number(id)] ?? {};
    const kept = Object.entries(userdata).filter(([name]) => name in defaultdata);
    const isBegun = Object.entries(userdata).some(([name, value]) => value && name !== START_TIME);
    const entry = userdata['cmi.core.exit'] === 'suspend' ? 'resume' : '';
    const begun = { ...defaultdata, ...Object.fromEntries(kept), ...(isBegun && { 'cmi.core.entry': entry }) };
    return [id, { defaultdata: begun, userdata }];
  };
  return Object.fromEntries(Object.entries(data).map(merge));
}

function listKey(courseId: number): string {
  return `${AddonModScormProvider.COMPONENT}:course:${courseId}`;
}

function scormKey(scormid: number): string {
  return `${AddonModScormProvider.COMPONENT}:${scormid}`;
}
