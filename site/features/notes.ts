/*
 * Keeps teachers' notes about people in a course and answers the calls that list, add and log
 * them. Reading, adding and logging pass through enterAsTeacher before they touch any record.
 * Stored notes carry their author and their audience, by which the lists are chosen, and describe
 * drops both before a note leaves. The seed fills the same records from PLANS, which name a course
 * by its title and a time by its age.
 */
import type { Note } from '@contract/notes';
import type { SiteArgs } from '@contract/functions';
import { z } from 'zod';
import { type Visitor, enterCourse, roleIn } from '../course-access';
import { refuse } from '../failure';
import { id, text } from '../functions/define';
import { CHLOE, LENA, MARTA, SAMIR } from '../seed/course-plans';
import type { KeepingFeature } from './feature';

interface StoredNote extends Note {
  authorid: number;
  publishstate: SiteArgs<'core_note_add_note'>['publishstate'];
}

/**
 * A note before it has an id, a course id and a time; the seed works these out.
 */
interface Plan extends Pick<StoredNote, 'authorid' | 'userid' | 'publishstate' | 'content'> {
  /** Name of the course. */
  course: string;
  hoursAgo: number;
}

const HOUR = 60 * 60;
const POND = 'Biology: Life in the pond';

/**
 * The course title must equal a course's full name exactly, since the seed looks it up by that and
 * takes the id of what it finds.
 */
const PLANS: readonly Plan[] = [
  {
    authorid: MARTA,
    userid: SAMIR,
    course: POND,
    publishstate: 'course',
    hoursAgo: 2,
    content: 'Missed the pond visit on Thursday.<br>Chloé has a copy of the samples for him.',
  },
  {
    authorid: MARTA,
    userid: LENA,
    course: POND,
    publishstate: 'course',
    hoursAgo: 75,
    content: 'Explains the food web to others, and well. Ask her to open the next lesson.',
  },
  {
    authorid: MARTA,
    userid: CHLOE,
    course: POND,
    publishstate: 'personal',
    hoursAgo: 30,
    content: 'Thank her for the photos of the newts.',
  },
  {
    authorid: MARTA,
    userid: CHLOE,
    course: POND,
    publishstate: 'site',
    hoursAgo: 24 * 40,
    content: 'Allergic to bee stings. Her medicine is in the blue bag, and another one in the office.',
  },
];

export const notesFeature: KeepingFeature<{ notes: StoredNote[] }> = {
  functions: {
    core_note_get_notes: {
      params: { courseid: id },
      answer({ courseid }, call) {
        enterAsTeacher(call, courseid);
        const { notes, enrolments } = call.site.records;
        // A site note follows the person, not the course it was written in: it shows in any course
        // where that person is enrolled.
        const isHere = (userid: number) =>
          enrolments.some((enrolment) => enrolment.courseid === courseid && enrolment.userid === userid);
        // Newest first, and for equal times the higher id first. The filter makes a new array, so
        // sorting leaves the stored order alone, on which the next id depends.
        const list = (state: StoredNote['publishstate'], isMeant: (note: StoredNote) => boolean) =>
          notes
            .filter((note) => note.publishstate === state && isMeant(note))
            .sort((a, b) => b.lastmodified - a.lastmodified || b.id - a.id)
            .map(describe);
        return {
          sitenotes: list('site', ({ userid }) => isHere(userid)),
          coursenotes: list('course', (note) => note.courseid === courseid),
          personalnotes: list('personal', (note) => note.courseid === courseid && note.authorid === call.account.id),
        };
      },
    },

    core_note_add_note: {
      params: {
        userid: id,
        courseid: id,
        publishstate: z.enum(['personal', 'course', 'site']),
        content: text,
        format: id,
      },
      answer({ userid, courseid, publishstate, content }, call) {
        enterAsTeacher(call, courseid);
        const { site, account } = call;
        const person = site.account(userid);
        // The person must have a role in this very course; an account on the site is not enough.
        if (!person || !roleIn({ site, account: person }, courseid)) {
          refuse('userdeleted', 'This person is not in the course any more.');
        }
        // Spaces and line breaks alone count as empty, but a note that passes is stored untrimmed.
        if (!content.trim()) {
          refuse('invalidvalue', 'Please write something.');
        }
        const { notes } = site.records;
        // Notes are appended in order of id, so the last one has the highest. After the four
        // seeded notes comes 5, and an empty list starts at 1.
        const noteid = (notes.at(-1)?.id ?? 0) + 1;
        const lastmodified = site.now();
        notes.push({ id: noteid, authorid: account.id, userid, courseid, publishstate, content, lastmodified });
        return { noteid };
      },
    },

    core_note_get_rights: {
      params: { courseid: id },
      // Learners get false here instead of a refusal, so that the question can be asked without
      // being a teacher.
      answer: ({ courseid }, call) => ({ canadd: roleIn(call, courseid) === 'teacher' }),
    },

    core_note_log_view: {
      params: { courseid: id },
      answer({ courseid }, call) {
        enterAsTeacher(call, courseid);
        const { site, account } = call;
        const view = { function: 'core_note_log_view', userid: account.id, args: { courseid }, time: site.now() };
        site.records.views.push(view);
        return { status: true };
      },
    },
  },

  seed({ records, now }) {
    return {
      notes: PLANS.map(({ course, hoursAgo, ...note }, index) => ({
        ...note,
        id: index + 1,
        courseid: records.courses.find(({ fullname }) => fullname === course)!.id,
        lastmodified: now - hoursAgo * HOUR,
      })),
    };
  },
};

/** Notes are for those who teach. */
function enterAsTeacher(visitor: Visitor, courseid: number): void {
  // This comes first so that somebody outside the course hears that they are not in it, and not
  // that they lack the role of a teacher.
  enterCourse(visitor, courseid);
  if (roleIn(visitor, courseid) !== 'teacher') {
    refuse('nopermission', 'Notes are for the teachers of this course.');
  }
}

function describe({ id: noteid, userid, courseid, content, lastmodified }: StoredNote): Note {
  return { id: noteid, userid, courseid, content, lastmodified };
}
