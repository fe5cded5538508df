/*
 * Adds lessons that consist of a file to the school, and answers the calls that list them and log
 * their views. The contents are made once, when the module loads, and seeding then hangs them into
 * the sections. Sections are found by name, so a name in the list has to match one that the school
 * already has.
 */
import { listsActivities, logsViews } from '../activities';
import { learners } from '../file-access';
import type { LessonPlan } from '../seed/plan';
import { drawPond } from '../seed/pictures';
import { drawPdf } from '../seed/pdf';
import { frogSound } from '../seed/recordings';
import { POND_WALK } from '../seed/websites';
import type { SiteFeature } from './feature';

/**
 * The first argument is the title, the others are the lines below it.
 */
const SAFETY = drawPdf(
  'Safety in the lab',
  'Tie back long hair, and leave your coat in the corridor.',
  'Goggles stay on until the last flask is empty.',
  'Smell with your hand, never with your nose.',
  'If something spills, say so. Nobody is angry.',
);

/** By the name of the section. */
const FILES: readonly (readonly [section: string, plan: Omit<LessonPlan, 'type'>])[] = [
  ['Welcome', { name: 'Map of the pond', contents: { 'pond.svg': drawPond() } }],
  [
    'Spring: first signs',
    {
      name: 'The first frog of the year',
      about: '<p>Recorded at six in the morning. How many croaks do you hear?</p>',
      tracking: 2,
      contents: { 'first frog.wav': frogSound() },
    },
  ],
  [
    'Summer: the crowded pond',
    {
      name: 'A walk around the pond',
      about: '<p>For those who cannot come along on Thursday.</p>',
      contents: POND_WALK,
    },
  ],
  [
    'Twelve knots',
    {
      name: 'Angles and heights',
      about: '<p>Print it, or keep it on your phone. You will need it at the tower.</p>',
      tracking: 2,
      contents: {
        'Angles and heights.pdf': drawPdf(
          'Angles and heights',
          'Stand 20 metres from the tower. The height above your eyes is:',
          '30 degrees: 11.5 m',
          '40 degrees: 16.8 m',
          '45 degrees: 20.0 m',
          '50 degrees: 23.8 m',
          '60 degrees: 34.6 m',
        ),
      },
    },
  ],
];

export const resourceFeature: SiteFeature = {
  functions: {
    mod_resource_get_resources_by_courses: listsActivities('resource', 'resources', () => ({ display: 0 })),
    mod_resource_log_view: logsViews('resource', 'resourceid'),
  },
  files: { 'mod_resource/content': learners },
  seed(school) {
    // This lesson is looked up and not added, so it has to exist before this seed runs. It merely
    // receives its file here.
    school.addContents(school.findLesson('Safety in the lab'), { 'Safety in the lab.pdf': SAFETY });
    // The plans leave out the type, as the type of the list demands, so spreading them cannot
    // replace 'resource'.
    FILES.forEach(([section, plan]) => school.addLesson(school.findSection(section), { type: 'resource', ...plan }));
    // Nothing is kept beside what the school itself has taken, hence no records.
    return {};
  },
};
