import type { UnixSeconds } from '@contract/common';

export interface Course {
  id: number;
  fullname: string;
  summary: string;
  startdate: UnixSeconds;
  enddate: UnixSeconds;
}

export interface Enrolment {
  courseid: number;
  userid: number;
  role: 'teacher' | 'student';
}

export interface Module {
  id: number;
  courseid: number;
  modname: string;
  name: string;
  description: string;
}
