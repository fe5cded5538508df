/*
 * Describes one course as plain data. It began five weeks ago and ends in nine, so it is in the
 * middle of a run of fourteen weeks. Its four topics start without lessons, and their order here
 * is the order of the plan.
 */
import { INES } from './course-plans';
import type { CoursePlan } from './plan';
import { FINN, YARA } from './weather-class';

/**
 * One of the three numbers in `learners` below; the other two come from the weather class.
 */
export const RAVI = 20;

/** The class with which the school tries its plug-ins. Their features add the lessons. */
export const MAKERS_COURSE: CoursePlan = {
  fullname: 'Technology: The makers’ cellar',
  summary: '<p>Wood, wire and patience. What leaves the cellar works, or at least stands.</p>',
  category: 'Sciences',
  cover: ['triangles', '#c8553d'],
  format: 'workbench',
  from: -5,
  to: 9,
  teacher: INES,
  learners: [RAVI, FINN, YARA],
  topics: [
    { name: 'By the door', about: '<p>Goggles on, hair up, sleeves back.</p>', lessons: [] },
    { name: 'The saw bench', about: '<p>One at a time, and nobody alone.</p>', lessons: [] },
    { name: 'The joiner’s bench', about: '<p>Measure twice.</p>', lessons: [] },
    { name: 'The long table', about: '<p>Where finished things are looked at.</p>', lessons: [] },
  ],
};
