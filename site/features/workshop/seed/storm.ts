/*
 * Describes one workshop with eleven accounts of the same storm, part of them assessed by
 * classmates. Its strategy, "relay", comes without criteria, so an assessment here holds a
 * finished grade in place of answers. Works and assessments meet through the author's constant, as
 * in the other plans.
 */
import { AMINA, ELIF, FINN, HUGO, MEI, NOAH, OSKAR, PRIYA, THEODORA, TOMAS, YARA } from '../../../seed/weather-class';
import { ASSESSMENT } from '../records';
import { type WorkshopPlan, write } from './plan';

/**
 * The number of works matters to workshop.spec.ts: with ten to a page, eleven leave exactly one
 * for the second page. The spec also looks up the title, and expects the works of one group in the
 * order listed here. Two of the eight assessments have no grade, so Priya's work has one grade of
 * 20 with weight 2 beside one that is still without.
 */
export const STORM: WorkshopPlan = {
  section: 'Looking up',
  name: 'The storm, told by eleven',
  about: '<p>Everybody was somewhere else when it came. Tell us what you saw, and what you measured.</p>',
  phase: ASSESSMENT,
  groupmode: 2,
  strategy: 'relay',
  instructauthors: '<p>Where were you, and what was the first sign?</p>',
  instructreviewers: '<p>What did this one see that you did not?</p>',
  work: [
    write(NOAH, 6, 'From the roof', 'The flag stood still for a minute. Then it turned round.'),
    write(AMINA, 6, 'Under the apple tree', 'Do not stand there, I know. I counted nine seconds, and went in.'),
    write(OSKAR, 6, 'At the bus stop', 'The bus came on time. That was the first sign.'),
    write(PRIYA, 5, 'Eleven degrees less', 'At three it was 24, and at half past three it was 13. I have the table.'),
    write(HUGO, 5, 'I slept', 'My brother says that it was loud.'),
    write(YARA, 5, 'The smell before the rain', 'It smells of stones. Then you have four minutes.'),
    write(FINN, 5, 'What the gate did', 'It opened by itself, and closed by itself, and then it was in the field.'),
    write(MEI, 4, 'Seven drawings of one cloud', 'It grew a flat head, like an anvil. After that I drew from inside.'),
    write(ELIF, 4, 'The birds knew', 'At noon there were thirty on the wire, and at two there was none.'),
    write(TOMAS, 4, 'It rained', 'From 15:41 to 16:20, and 18 millimetres. You see, I have learnt.'),
    write(
      THEODORA,
      4,
      'A complete and truthful account of the storm as it was seen from the window of the library',
      'There was a great deal of it.',
    ),
  ],
  assessed: [
    { of: AMINA, by: NOAH, grade: 17 },
    { of: OSKAR, by: NOAH, grade: 14 },
    { of: OSKAR, by: AMINA, grade: 16 },
    { of: PRIYA, by: AMINA, grade: 20, weight: 2 },
    { of: PRIYA, by: OSKAR },
    { of: HUGO, by: OSKAR, grade: 3 },
    { of: NOAH, by: THEODORA, grade: 18 },
    { of: TOMAS, by: ELIF },
  ],
};
