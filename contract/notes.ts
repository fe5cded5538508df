/*
 * Describes the notes kept about users in a course, with the calls to list, add and log them.
 */
import type { Done, UnixSeconds } from './common';

/**
 * Holds no publish state: which of the three lists a note came in tells whether it is site, course
 * or personal.
 */
export interface Note {
  id: number;
  userid: number;
  courseid: number;
  content: string;
  lastmodified: UnixSeconds;
}

export interface NoteFunctions {
  /** The personal ones are the user's own. */
  core_note_get_notes: {
    args: { courseid: number };
    answer: { sitenotes: Note[]; coursenotes: Note[]; personalnotes: Note[] };
  };
  core_note_add_note: {
    args: {
      userid: number;
      courseid: number;
      publishstate: 'personal' | 'course' | 'site';
      content: string;
      format: number;
    };
    answer: { noteid: number };
  };
  core_note_get_rights: { args: { courseid: number }; answer: { canadd: boolean } };
  core_note_log_view: { args: { courseid: number }; answer: Done };
}
