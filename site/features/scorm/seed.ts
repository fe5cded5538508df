/*
 * Fills the school with packages in different states: ready to play, limited to one attempt, not
 * open yet, of another version, empty, or not a zip at all. Each plan becomes a lesson with its
 * file, a stored record with organisations and parts, and tracks for the learners who have played.
 * The ids of parts are given out here, in the order of the plans, and the tracks and the mastery
 * scores refer to them.
 */
import type { Sco } from '@contract/scorm';
import { CHLOE, LENA } from '../../seed/course-plans';
import type { School } from '../../seed/courses';
import type { ScormTrack, StoredScorm } from './attempts';
import { FROG_PACKAGE, pack } from './package';

/**
 * The score is spelled in small letters and taken out before a part is stored; it ends up in
 * masteryScores instead.
 */
type PartPlan = Pick<Sco, 'title' | 'identifier'> & Partial<Sco> & { readonly masteryscore?: string };

interface Plan {
  section: string;
  name: string;
  about: string;
  content?: Uint8Array<ArrayBuffer>;
  settings?: Partial<StoredScorm['settings']>;
  /** Days from now. */
  opens?: number;
  /** By the title of their organisation. */
  parts: Readonly<Record<string, readonly PartPlan[]>>;
  /** Values of learners by the number of the part. */
  played?: readonly (readonly [userid: number, part: number, values: Readonly<Record<string, string>>])[];
}

const DAY = 24 * 60 * 60;
/**
 * The settings of a plan are laid over these, so a plan names just what differs.
 */
const SETTINGS: StoredScorm['settings'] = {
  version: 'SCORM_1.2',
  popup: false,
  width: 100,
  height: 500,
  auto: 0,
  autocommit: false,
  displayattemptstatus: true,
  displaycoursestructure: true,
  maxattempt: 0,
  lastattemptlock: false,
  hidebrowse: true,
  forcenewattempt: false,
  grademethod: 'highest',
};

/**
 * Has no parent of its own. Where it is used as it stands, it hangs directly below its
 * organisation.
 */
const LISTEN: PartPlan = { identifier: 'LISTEN', title: 'Listen to the pond', launch: 'listen.html' };

/**
 * The order matters in two ways: the ids of the parts follow it, and so do the numbers in played,
 * which count through all organisations of a plan from 0. In the first plan 0 is the heading "At
 * dusk", 1 is listening, 2 the quiz, and 4 the page for teachers.
 */
const PLANS: readonly Plan[] = [
  {
    section: 'Summer: the crowded pond',
    name: 'Voices of the pond',
    about: '<p>Listen first, then say who it was. Bring headphones if you are on the bus.</p>',
    settings: { hidebrowse: false, popup: true, width: 800, height: 600 },
    parts: {
      'Voices of the pond': [
        { title: 'At dusk', identifier: 'DUSK' },
        { ...LISTEN, parent: 'DUSK' },
        {
          identifier: 'QUIZ',
          parent: 'DUSK',
          title: 'Who was that?',
          launch: 'quiz.html',
          prerequisites: 'LISTEN',
          masteryscore: '80',
        },
        { identifier: 'MAP', title: 'Map of the pond', launch: 'map.html', type: 'asset' },
      ],
      'For teachers': [{ identifier: 'CALLS', title: 'Every call', launch: 'calls.html' }],
    },
    played: [
      [CHLOE, 1, { 'cmi.core.lesson_status': 'completed', 'cmi.core.total_time': '00:02:10' }],
      [CHLOE, 2, { 'cmi.core.lesson_status': 'passed', 'cmi.core.score.raw': '100' }],
    ],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'One chance to listen',
    about: '<p>This one can be played once.</p>',
    settings: { maxattempt: 1, lastattemptlock: true },
    parts: { 'One chance to listen': [LISTEN] },
    played: [[LENA, 0, { 'cmi.core.lesson_status': 'passed', 'cmi.core.score.raw': '70' }]],
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Sounds under the ice',
    about: '<p>The pond under the ice.</p>',
    opens: 30,
    parts: { 'Sounds under the ice': [LISTEN] },
  },
  {
    section: 'Behind the walls',
    name: 'A package from the future',
    about: '<p>Made with a newer program.</p>',
    settings: { version: 'SCORM_1.3' },
    parts: { Future: [LISTEN] },
  },
  {
    section: 'Behind the walls',
    name: 'An empty package',
    about: '<p>Somebody forgot something.</p>',
    content: pack({ 'readme.txt': 'Nothing here yet.' }),
    parts: { Empty: [{ identifier: 'NOTHING', title: 'Nothing to open' }] },
  },
  {
    section: 'Behind the walls',
    name: 'No package at all',
    about: '<p>A letter in the wrong envelope.</p>',
    content: new TextEncoder().encode('Dear Marta, here is the package.'),
    parts: { Letter: [LISTEN] },
  },
];

export function seedScorms(school: School): { scorms: StoredScorm[]; scormTracks: ScormTrack[] } {
  const scorms: StoredScorm[] = [];
  const scormTracks: ScormTrack[] = [];
  // Counts on across all plans and is not reset, because saving tracks finds a package by the id
  // of a part alone. The first plan takes 1 to 5, the second starts with 6.
  let nextId = 1;
  // Without content of its own a plan gets the pond package. An opening of 0 means that it has
  // been open from the start.
  for (const { section, name, about, content = FROG_PACKAGE, settings, opens = 0, parts, played = [] } of PLANS) {
    const contents = { 'package.zip': content };
    const { instance } = school.addLesson(school.findSection(section), { type: 'scorm', name, about, contents });
    const organizations: StoredScorm['organizations'] = [];
    const scos: Sco[] = [];
    const masteryScores: StoredScorm['masteryScores'] = {};
    for (const [title, items] of Object.entries(parts)) {
      // Counted before the push, so the first one is ORG-1. The numbers start anew with each
      // package.
      const organization = `ORG-${organizations.length + 1}`;
      organizations.push({ identifier: organization, title });
      for (const { masteryscore = '', ...item } of items) {
        // Has to come before the push below, which moves nextId on; afterwards the score would
        // belong to the next part.
        masteryScores[nextId] = masteryscore;
        // What the item brings replaces the defaults before it, such as the parent or the type.
        // The id stands last, so that no plan can set it.
        scos.push({ type: 'sco', parent: organization, organization, isvisible: true, ...item, id: nextId++ });
      }
    }
    // A new object for each package, so changing the settings of one leaves the others and the
    // defaults as they are.
    const settled = { ...SETTINGS, ...settings };
    scorms.push({
      instance,
      settings: settled,
      opens: opens && school.now + opens * DAY,
      organizations,
      scos,
      masteryScores,
    });
    for (const [userid, part, values] of played) {
      // The number in the plan is a position, and the id is what the tracks need: in the first
      // plan, part 2 is the quiz with id 3. All seeded tracks belong to the first attempt.
      const place = { userid, scoid: scos[part].id, attempt: 1 };
      scormTracks.push(...Object.entries(values).map(([element, value]) => ({ ...place, element, value })));
    }
  }
  return { scorms, scormTracks };
}
