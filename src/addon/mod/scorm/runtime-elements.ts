/** What a package may do with one element of its data. */
export interface AddonModScormElementDefinition {
  /**
   * With "w", LMSGetValue answers an empty string and the code 404. With "r", collectData leaves
   * the value out of what it sends, and readSaved drops it from a message, except for
   * cmi.core.total_time, which LMSFinish adds to its message itself.
   */
  readonly mod: 'r' | 'rw' | 'w';
  /** What it holds at first. Without one it holds what the site has, if it has anything. */
  readonly defaultvalue?: string;
  /**
   * Tested on the value as text, before any range. LMSSetValue refuses an element without one and
   * answers its writeerror, so it is this field, not mod, that makes an element unwritable there.
   */
  readonly format?: RegExp;
  /** The lowest and the highest number. */
  readonly range?: readonly [number, number];
  readonly writeerror: string;
}

/** By name, with "n" for each index. */
export type AddonModScormElements = ReadonlyMap<string, AddonModScormElementDefinition>;

/**
 * Counts UTF-16 units: 255 pass, 256 do not. The class takes in line breaks, which a plain dot
 * would refuse.
 */
const CMI_STRING_256 = /^[\u0000-\uFFFF]{0,255}$/;
const CMI_STRING_4096 = /^[\u0000-\uFFFF]{0,4096}$/;
const CMI_TIME = /^([0-2]{1}[0-9]{1}):([0-5]{1}[0-9]{1}):([0-5]{1}[0-9]{1})(.[0-9]{1,2})?$/;
/**
 * The dot before the fraction stands for any one character, so "00:01:30,5" passes, and readTime
 * in the model reads it as 9050 hundredths of a second.
 */
const CMI_TIMESPAN = /^([0-9]{2,4}):([0-9]{2}):([0-9]{2})(.[0-9]{1,2})?$/;
const CMI_SINTEGER = /^-?([0-9]+)$/;
/**
 * Each piece is optional, so an empty text passes and Number makes it 0. "12x3" and "1000" pass as
 * well, since the dot takes any character; only the range stops them, the first because it becomes
 * NaN.
 */
const CMI_DECIMAL = /^-?([0-9]{0,3})(.[0-9]*)?$/;
const CMI_IDENTIFIER = /^[\u0021-\u007E]{0,255}$/;
const CMI_FEEDBACK = CMI_STRING_256;
const CMI_STATUS = /^passed$|^completed$|^failed$|^incomplete$|^browsed$/;
/**
 * Objectives may be set to "not attempted". The lesson status may not, though the model itself
 * puts that in place of an empty one.
 */
const CMI_STATUS_2 = /^passed$|^completed$|^failed$|^incomplete$|^browsed$|^not attempted$/;
const CMI_EXIT = /^time-out$|^suspend$|^logout$|^$/;
const CMI_TYPE = /^true-false$|^choice$|^fill-in$|^matching$|^performance$|^sequencing$|^likert$|^numeric$/;
/**
 * An element with this format has no range, so its value stays text and its digits have no limit
 * here. The longestValue of the model is what bounds it.
 */
const CMI_RESULT = /^correct$|^wrong$|^unanticipated$|^neutral$|^([0-9]{0,3})?(.[0-9]*)?$/;
const NAV_EVENT = /^previous$|^continue$/;

/**
 * Both ends belong to the range: 0 and 100 are accepted, 101 ends with 405.
 */
const SCORE_RANGE = [0, 100] as const;
const AUDIO_RANGE = [-1, 100] as const;
const SPEED_RANGE = [-100, 100] as const;
const WEIGHTING_RANGE = [-100, 100] as const;
const TEXT_RANGE = [-1, 1] as const;

/**
 * The model copies this list from cmi.core.score._children into each new objective, so that
 * element must keep its default value.
 */
const SCORE_CHILDREN = 'raw,min,max';

/**
 * Has no format, so a package cannot set it, yet the model raises the counts itself as entries are
 * added. Called without a value where addEntry supplies one.
 */
const keyword = (defaultvalue?: string) => ({ mod: 'r', defaultvalue, writeerror: '402' }) as const;
const fixed = { mod: 'r', writeerror: '403' } as const;
/**
 * Where a default of "" is spread over the result for an indexed element, collectData compares
 * with it. Without that, the three empty scores that addEntry gives a new objective would be sent
 * as changes.
 */
const open = (format: RegExp, range?: readonly [number, number]) =>
  ({ mod: 'rw', format, range, writeerror: '405' }) as const;
const written = (format: RegExp, range?: readonly [number, number]) =>
  ({ mod: 'w', format, range, writeerror: '405' }) as const;

/**
 * Keys must have ".n." where an index stands: "cmi.objectives.0.id" is looked up as
 * "cmi.objectives.n.id". Both the model and readSaved ask this map, so a name that is missing here
 * can be neither set nor stored. The value of nav.event only steers where LMSFinish leads, because
 * collectData sends just names that begin with "cmi".
 */
export const RUNTIME_ELEMENTS: AddonModScormElements = new Map<string, AddonModScormElementDefinition>([
  [
    'cmi._children',
    keyword('core,suspend_data,launch_data,comments,objectives,student_data,student_preference,interactions'),
  ],
  ['cmi._version', keyword('3.4')],
  [
    'cmi.core._children',
    keyword(
      'student_id,student_name,lesson_location,credit,lesson_status,entry,score,total_time,lesson_mode,exit,session_time',
    ),
  ],
  ['cmi.core.student_id', fixed],
  ['cmi.core.student_name', fixed],
  ['cmi.core.lesson_location', open(CMI_STRING_256)],
  ['cmi.core.credit', fixed],
  ['cmi.core.lesson_status', open(CMI_STATUS)],
  ['cmi.core.entry', fixed],
  ['cmi.core.score._children', keyword(SCORE_CHILDREN)],
  ['cmi.core.score.raw', open(CMI_DECIMAL, SCORE_RANGE)],
  ['cmi.core.score.max', open(CMI_DECIMAL, SCORE_RANGE)],
  ['cmi.core.score.min', open(CMI_DECIMAL, SCORE_RANGE)],
  ['cmi.core.total_time', fixed],
  ['cmi.core.lesson_mode', fixed],
  ['cmi.core.exit', written(CMI_EXIT)],
  ['cmi.core.session_time', { ...written(CMI_TIMESPAN), defaultvalue: '00:00:00' }],
  ['cmi.suspend_data', open(CMI_STRING_4096)],
  ['cmi.launch_data', fixed],
  ['cmi.comments', open(CMI_STRING_4096)],
  ['cmi.evaluation.comments._count', keyword('0')],
  ['cmi.evaluation.comments._children', keyword('content,location,time')],
  ['cmi.evaluation.comments.n.content', { ...open(CMI_STRING_256), defaultvalue: '' }],
  ['cmi.evaluation.comments.n.location', { ...open(CMI_STRING_256), defaultvalue: '' }],
  ['cmi.evaluation.comments.n.time', { ...open(CMI_TIME), defaultvalue: '' }],
  ['cmi.comments_from_lms', fixed],
  ['cmi.objectives._children', keyword('id,score,status')],
  ['cmi.objectives._count', keyword('0')],
  ['cmi.objectives.n.id', open(CMI_IDENTIFIER)],
  ['cmi.objectives.n.score._children', keyword()],
  ['cmi.objectives.n.score.raw', { ...open(CMI_DECIMAL, SCORE_RANGE), defaultvalue: '' }],
  ['cmi.objectives.n.score.min', { ...open(CMI_DECIMAL, SCORE_RANGE), defaultvalue: '' }],
  ['cmi.objectives.n.score.max', { ...open(CMI_DECIMAL, SCORE_RANGE), defaultvalue: '' }],
  ['cmi.objectives.n.status', open(CMI_STATUS_2)],
  ['cmi.student_data._children', keyword('mastery_score,max_time_allowed,time_limit_action')],
  ['cmi.student_data.mastery_score', fixed],
  ['cmi.student_data.max_time_allowed', fixed],
  ['cmi.student_data.time_limit_action', fixed],
  ['cmi.student_preference._children', keyword('audio,language,speed,text')],
  ['cmi.student_preference.audio', open(CMI_SINTEGER, AUDIO_RANGE)],
  ['cmi.student_preference.language', open(CMI_STRING_256)],
  ['cmi.student_preference.speed', open(CMI_SINTEGER, SPEED_RANGE)],
  ['cmi.student_preference.text', open(CMI_SINTEGER, TEXT_RANGE)],
  [
    'cmi.interactions._children',
    keyword('id,objectives,time,type,correct_responses,weighting,student_response,result,latency'),
  ],
  ['cmi.interactions._count', keyword('0')],
  ['cmi.interactions.n.id', written(CMI_IDENTIFIER)],
  ['cmi.interactions.n.objectives._count', keyword('0')],
  ['cmi.interactions.n.objectives.n.id', written(CMI_IDENTIFIER)],
  ['cmi.interactions.n.time', written(CMI_TIME)],
  ['cmi.interactions.n.type', written(CMI_TYPE)],
  ['cmi.interactions.n.correct_responses._count', keyword('0')],
  ['cmi.interactions.n.correct_responses.n.pattern', written(CMI_FEEDBACK)],
  ['cmi.interactions.n.weighting', written(CMI_DECIMAL, WEIGHTING_RANGE)],
  ['cmi.interactions.n.student_response', written(CMI_FEEDBACK)],
  ['cmi.interactions.n.result', written(CMI_RESULT)],
  ['cmi.interactions.n.latency', written(CMI_TIMESPAN)],
  ['nav.event', { ...written(NAV_EVENT), defaultvalue: '' }],
]);

/**
 * The number keys are strings at run time, so looking up "201" finds its text. For a code that is
 * not listed, LMSGetErrorString answers an empty string.
 */
export const ERROR_STRINGS: Readonly<Record<string, string>> = {
  0: 'No error',
  101: 'General exception',
  201: 'Invalid argument error',
  202: 'Element cannot have children',
  203: 'Element not an array - cannot have count',
  301: 'Not initialized',
  401: 'Not implemented error',
  402: 'Invalid set value, element is a keyword',
  403: 'Element is read only',
  404: 'Element is write only',
  405: 'Incorrect data type',
};
