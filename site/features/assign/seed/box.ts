import { INES } from '../../../seed/course-plans';
import { RAVI } from '../../../seed/makers-course';
import { FINN, YARA } from '../../../seed/weather-class';
import { FILES, type Plan, TEXT } from './plan';

/** Has parts of plug-ins that the school tries. */
export const BOX: Plan = {
  section: 'The joiner’s bench',
  name: 'A box with a lid',
  about:
    '<p>It closes without a sound, and whatever is in it stays in it. Hand in a photo, and what you have used.</p>',
  parts: [TEXT, ['materials', 'What it is made of'], FILES],
  feedbackparts: [['stickers', 'Stickers']],
  maxattempts: 3,
  attemptreopenmethod: 'manual',
  duedate: 11,
  work: [
    {
      by: RAVI,
      status: 'submitted',
      daysAgo: 4,
      texts: {
        onlinetext: '<p>For my screws. It closes, but not without a sound yet.</p>',
        materials: '<p>Pine board, 9 mm<br>Two brass hinges<br>8 screws, 3 × 12 mm</p>',
      },
      graded: {
        by: INES,
        grade: 17,
        comment: '<p>Put a strip of felt under the lid, and listen again.</p>',
        texts: { stickers: 'square patient' },
      },
    },
    {
      by: YARA,
      status: 'submitted',
      daysAgo: 2,
      texts: { onlinetext: '<p>It is for a very small cat.</p>', materials: '<p>An old drawer<br>Rope, one metre</p>' },
    },
    { by: FINN, status: 'draft', daysAgo: 1, texts: { materials: '<p>Oak. All of it.</p>' } },
  ],
};
