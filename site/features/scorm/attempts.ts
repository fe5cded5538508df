/*
 * Turns the stored tracks of a learner into what a package needs to go on, and into attempts and
 * grades. A track is one value of one element, for one user, part and attempt; there is no record
 * of an attempt itself, so attempts are read off the tracks. valuesOf gathers the tracks of one
 * part, and both describeSco and attemptsOf build on it. Grades use -1 for "no score yet".
 */
import type { Sco, Scorm, ScormAttempt, ScormElements, ScoUserData } from '@contract/scorm';
import type { UnixSeconds } from '@contract/common';
import type { Account } from '../../records/accounts';
import type { SiteState } from '../../state';

export interface StoredScorm {
  /** Of the activity. */
  instance: number;
  settings: Omit<
    Scorm,
    'id' | 'coursemodule' | 'course' | 'name' | 'intro' | 'introfiles' | 'packageurl' | 'packagesize'
  >;
  opens: UnixSeconds;
  organizations: { identifier: string; title: string }[];
  scos: Sco[];
  /** From which score on a part is passed, by its id. */
  masteryScores: Record<number, string>;
}

export interface ScormTrack {
  userid: number;
  scoid: number;
  attempt: number;
  element: string;
  value: string;
}

/**
 * A failed part is over as well: this list tells whether a part is finished, not whether it went
 * well.
 */
const OVER = ['passed', 'completed', 'failed'];
/** What a part goes on with. */
const KEPT = [
  'cmi.core.lesson_location',
  'cmi.core.lesson_status',
  'cmi.core.exit',
  'cmi.core.score.raw',
  'cmi.core.score.min',
  'cmi.core.score.max',
  'cmi.suspend_data',
  'cmi.comments',
  'cmi.student_preference.audio',
  'cmi.student_preference.language',
  'cmi.student_preference.speed',
  'cmi.student_preference.text',
];

function valuesOf(site: SiteState, userid: number, scoid: number, attempt: number): ScormElements {
  const own = site.records.scormTracks.filter(
    (track) => track.userid === userid && track.scoid === scoid && track.attempt === attempt,
  );
  // If an element occurs twice, the later track wins.
  return Object.fromEntries(own.map(({ element, value }) => [element, value]));
}

export function describeSco(
  site: SiteState,
  { id: userid, username, firstname, lastname }: Account,
  { masteryScores }: StoredScorm,
  scoid: number,
  attempt: number,
): ScoUserData {
  const userdata = valuesOf(site, userid, scoid, attempt);
  // A part resumes only if it was left with 'suspend'; after any other exit the entry is empty.
  // Below, a part with no values but x.start.time still counts as new and gets 'ab-initio'.
  const entry = userdata['cmi.core.exit'] === 'suspend' ? 'resume' : '';
  return {
    scoid,
    defaultdata: {
      'cmi.core.student_id': username,
      'cmi.core.student_name': `${lastname}, ${firstname}`,
      'cmi.core.entry': Object.keys(userdata).some((name) => name !== 'x.start.time') ? entry : 'ab-initio',
      'cmi.core.total_time': userdata['cmi.core.total_time'] ?? '00:00:00',
      'cmi.launch_data': '',
      'cmi.student_data.mastery_score': masteryScores[scoid] ?? '',
      'cmi.student_data.max_time_allowed': '',
      'cmi.student_data.time_limit_action': '',
      ...Object.fromEntries(KEPT.map((name) => [name, userdata[name] ?? ''])),
    },
    userdata,
  };
}

export function attemptsOf(site: SiteState, scorm: StoredScorm, userid: number): ScormAttempt[] {
  const ids = scorm.scos.map(({ id }) => id);
  const own = site.records.scormTracks.filter((track) => track.userid === userid && ids.includes(track.scoid));
  // Attempts exist through their tracks alone, so the numbers may have gaps: tracks for 1 and 3
  // give two attempts. The compare function keeps 10 behind 2.
  const numbers = [...new Set(own.map(({ attempt }) => attempt))].sort((one, other) => one - other);
  return numbers.map((number) => {
    // Headings without a launch file and assets cannot be finished, so they must not hold an
    // attempt open. A part that was not touched stays in, with no values, and makes the attempt
    // incomplete.
    const parts = scorm.scos
      .filter(({ type, launch }) => type === 'sco' && launch)
      .map(({ id }) => valuesOf(site, userid, id, number));
    const isOver = (part: ScormElements) => OVER.includes(part['cmi.core.lesson_status']);
    return { number, grade: gradeOf(scorm.settings.grademethod, parts), incomplete: !parts.every(isOver) };
  });
}

/** The best attempt counts. */
export function reportedGrade(site: SiteState, scorm: StoredScorm, userid: number): number {
  // The -1 stands in for a learner without attempts, where Math.max of nothing would give
  // -Infinity.
  return Math.max(-1, ...attemptsOf(site, scorm, userid).map(({ grade }) => grade));
}

function gradeOf(method: Scorm['grademethod'], parts: readonly ScormElements[]): number {
  // Here the grade is a number of parts, so it starts at 0 and not at -1.
  if (method === 'scoes') {
    return parts.filter((part) => ['passed', 'completed'].includes(part['cmi.core.lesson_status'])).length;
  }
  // Scores are strings, so '0' is kept, while missing and empty ones drop out and do not lower the
  // average.
  const scores = parts.map((part) => part['cmi.core.score.raw']).filter((score) => score);
  if (!scores.length) {
    return -1;
  }
  const sum = scores.reduce((total, score) => total + Number(score), 0);
  // Scores of 100, 50 and 50 give 100 as highest, 66.67 as average and 200 as sum, after rounding
  // to two places.
  const grades = { highest: Math.max(...scores.map(Number)), average: sum / scores.length, sum };
  return Math.round(grades[method] * 100) / 100;
}
