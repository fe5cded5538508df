/*
 * Answers the calls around packages that are played in the browser: listing them, reading their
 * parts and values, and saving new values. Calls that name a package go through open, which asks
 * openActivity before it looks up the record; saving names a part instead, so the package is found
 * first. Saved tracks are the one source for attempts and grades, which are worked out anew
 * whenever they are asked for.
 */
import type { Activity } from '@contract/common';
import { z } from 'zod';
import { listsActivities, logsViews } from '../../activities';
import { openActivity } from '../../course-access';
import { refuse } from '../../failure';
import { learners } from '../../file-access';
import { fileRecord, moduleContext } from '../../files';
import { type UserCall, id, text } from '../../functions/define';
import type { Module } from '../../records/courses';
import type { SiteState } from '../../state';
import type { KeepingFeature } from '../feature';
import { type ScormTrack, type StoredScorm, attemptsOf, describeSco, reportedGrade } from './attempts';
import { seedScorms } from './seed';

/**
 * Takes names that start with "cmi." and go on with 1 to 250 letters, digits, underscores or dots,
 * and the one other name x.start.time. Anything else is turned down before answer runs.
 */
const ELEMENT = /^(cmi\.[\w.]{1,250}|x\.start\.time)$/;
const LONGEST_VALUE = 65_536;

export const scormFeature: KeepingFeature<{ scorms: StoredScorm[]; scormTracks: ScormTrack[] }> = {
  functions: {
    mod_scorm_get_scorms_by_courses: listsActivities('scorm', 'scorms', (activity, call, module) =>
      describeScorm(activity, call, module),
    ),

    mod_scorm_get_attempts: {
      params: { scormid: id },
      answer({ scormid }, call) {
        const scorm = open(call, scormid);
        const { id: userid } = call.account;
        return { attempts: attemptsOf(call.site, scorm, userid), grade: reportedGrade(call.site, scorm, userid) };
      },
    },

    mod_scorm_get_scos: {
      params: { scormid: id },
      answer({ scormid }, call) {
        const { organizations, scos } = open(call, scormid);
        return { organizations, scos };
      },
    },

    mod_scorm_get_user_data: {
      params: { scormid: id, attempt: id },
      answer({ scormid, attempt }, call) {
        const scorm = open(call, scormid);
        return { scos: scorm.scos.map((sco) => describeSco(call.site, call.account, scorm, sco.id, attempt)) };
      },
    },

    mod_scorm_save_tracks: {
      params: {
        scoid: id,
        attempt: id.min(1),
        tracks: z.array(z.object({ element: text.regex(ELEMENT), value: text.max(LONGEST_VALUE) })),
      },
      answer({ scoid, attempt, tracks }, call) {
        // Ids of parts are unique across all packages, so the part alone tells which package is
        // meant.
        const found = call.site.records.scorms.find(({ scos }) => scos.some((sco) => sco.id === scoid));
        const scorm = found ? open(call, found.instance) : refuse('notfound', 'There is no such part.');
        // A package without an opening time has 0 here, which is never later than now.
        if (scorm.opens > call.site.now()) {
          refuse('notopen', 'This package is not open yet.');
        }
        const { maxattempt } = scorm.settings;
        // A maxattempt of 0 sets no limit. With 1, attempt 1 may be saved again and again, and
        // attempt 2 is refused.
        if (maxattempt && attempt > maxattempt) {
          refuse('full', `This package can be played ${maxattempt} times.`);
        }
        const { records } = call.site;
        const place = { userid: call.account.id, scoid, attempt };
        const names = new Set(tracks.map(({ element }) => element));
        // Matches the old tracks that this call replaces: same learner, part and attempt, and an
        // element that is sent again. Elements that are not sent keep their values.
        const isNamed = (track: ScormTrack) =>
          track.userid === place.userid &&
          track.scoid === scoid &&
          track.attempt === attempt &&
          names.has(track.element);
        // The old values go first and the new ones follow. The other way round, the filter would
        // remove the new ones too.
        records.scormTracks = records.scormTracks.filter((track) => !isNamed(track));
        records.scormTracks.push(...tracks.map((track) => ({ ...place, ...track })));
        return { status: true };
      },
    },

    mod_scorm_log_view: logsViews('scorm', 'scormid'),
  },

  files: { 'mod_scorm/content': learners },

  grades: {
    scorm(site, { instance, name }) {
      const scorm = find(site, instance);
      const gradeOf = (userid: number) => {
        const grade = reportedGrade(site, scorm, userid);
        // Below 0 there is no score yet, which must not show as a grade of 0. The cap matters
        // where scores are summed: two parts with 80 make 160, reported as 100.
        return grade < 0 ? undefined : { grade: Math.min(grade, 100) };
      };
      return [{ itemNumber: 0, name, max: 100, gradeOf }];
    },
  },

  dates: { scorm: (site, { instance }) => [{ type: 'open', time: find(site, instance).opens }] },

  seed: seedScorms,
};

function describeScorm({ id: instance }: Activity, { site }: UserCall, { id: moduleid }: Module) {
  const { settings, opens } = find(site, instance);
  // The package itself is the file in the content area of this module; its address and size are
  // read from there and not kept in the settings.
  const file = site.records.files.find(
    ({ contextid, area }) => contextid === moduleContext(moduleid) && area === 'content',
  )!;
  const { fileurl, filesize } = fileRecord(site, file);
  const day = new Date(opens * 1000).toLocaleDateString('en-GB', { dateStyle: 'long' });
  // The opening time is in seconds, Date wants milliseconds. Once the package is open, the warning
  // is left out.
  const warningMessage = opens > site.now() ? `This package opens on ${day}.` : undefined;
  return { ...settings, packageurl: fileurl, packagesize: filesize, warningMessage };
}

function find({ records }: SiteState, instance: number): StoredScorm {
  return records.scorms.find((scorm) => scorm.instance === instance)!;
}

function open(call: UserCall, scormid: number): StoredScorm {
  // Turns the id from a call into the record, by way of the instance of the module that
  // openActivity returns.
  return find(call.site, openActivity(call, 'scorm', scormid).instance);
}
