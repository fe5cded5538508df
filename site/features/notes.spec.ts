/*
 * Checks who may read notes, on a fresh site with its seeded notes.
 */
import type { Note } from '@contract/notes';
import { createSite } from '../app';
import { DANIEL, LENA, MARTA } from '../seed/course-plans';

test('notes are for teachers, and personal ones for their author alone', () => {
  const site = createSite();
  const read = (userid: number, courseid: number) =>
    site.control('act', { userid, function: 'core_note_get_notes', args: { courseid } }) as Record<string, Note[]>;
  // An empty object matches any note, so these lists check how many notes there are, not what they
  // say.
  expect(read(MARTA, 2)).toMatchObject({ sitenotes: [{}], coursenotes: [{}, {}], personalnotes: [{}] });
  expect(() => read(LENA, 2)).toThrow('Notes are for the teachers of this course.');

  expect(() => read(DANIEL, 2)).toThrow('You are not in this course.');
  // Enrolling Daniel opens the shared notes to him, but Marta's personal one stays hidden.
  site.state.records.enrolments.push({ userid: DANIEL, courseid: 2, role: 'teacher' });
  expect(read(DANIEL, 2)).toMatchObject({ sitenotes: [{}], coursenotes: [{}, {}], personalnotes: [] });
});
