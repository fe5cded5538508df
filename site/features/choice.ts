/*
 * Lets users pick from the options of a choice, within its times and places, and shows them the
 * results when the settings allow. A pick is a pair of option and user that does not name the
 * choice: seeded option ids are unique across all choices, so the choice is found through them.
 * Submitting runs its checks first and then replaces the user's former picks. Grades, tasks and
 * dates are worked out from the same records when asked for.
 */
import type { Choice, ChoiceOption, ChoiceResult } from '@contract/choice';
import { z } from 'zod';
import { listsActivities, logsViews } from '../activities';
import { openActivity, roleIn } from '../course-access';
import { refuse } from '../failure';
import { type UserCall, id } from '../functions/define';
import { CHLOE, LENA, SAMIR } from '../seed/course-plans';
import type { SiteState } from '../state';
import type { KeepingFeature } from './feature';

/**
 * Name and text go to `addLesson` when seeding and are not kept here.
 */
type Settings = Omit<Choice, 'id' | 'coursemodule' | 'course' | 'name' | 'intro' | 'introfiles'>;

export interface StoredChoice {
  /** Of the activity. */
  instance: number;
  settings: Settings;
  /**
   * `maxanswers` counts only while `limitanswers` is set. Then every option needs a number, as one
   * left out is stored as 0 and would be full from the start.
   */
  options: { id: number; text: string; maxanswers: number }[];
}

interface Response {
  optionid: number;
  userid: number;
}

interface Plan extends Partial<Settings> {
  /** Name of the section. */
  section: string;
  name: string;
  about: string;
  /** Text and, where places are limited, their number. */
  options: readonly (readonly [text: string, maxanswers?: number])[];
  /** Who chose which option, by its place in the list. */
  chosen?: readonly (readonly [userid: number, option: number])[];
}

const HOUR = 60 * 60;
const DAY = 24 * HOUR;
/**
 * Each plan overrides only what differs. A time of 0 means no limit on that side.
 */
const SETTINGS: Settings = {
  allowmultiple: false,
  limitanswers: false,
  publish: false,
  allowupdate: true,
  showpreview: false,
  showresults: 'answered',
  timeopen: 0,
  timeclose: 0,
};

/** Times are seconds from now. */
const PLANS: readonly Plan[] = [
  {
    section: 'This month',
    name: 'Our next book',
    about: '<p>Read the first page of each, then vote.</p>',
    options: [['The salt road'], ['A winter in the lighthouse'], ['Nine and a half maps']],
    chosen: [[CHLOE, 1]],
  },
  {
    section: 'Welcome',
    name: 'Which day for the night walk?',
    about: '<p>We meet at the gate at dusk, with torches. Bats are said to keep their word.</p>',
    limitanswers: true,
    publish: true,
    showresults: 'always',
    timeclose: 9 * DAY,
    options: [
      ['Tuesday, if it is dry', 2],
      ['Wednesday', 12],
      ['Friday, with hot chocolate', 12],
    ],
    chosen: [
      [SAMIR, 0],
      [CHLOE, 2],
    ],
  },
  {
    section: 'Spring: first signs',
    name: 'What will you bring for the picnic?',
    about: '<p>Choose as many as you can carry.</p>',
    allowmultiple: true,
    options: [['Bread'], ['Cheese &amp; apples'], ['A blanket'], ['A <em>waterproof</em> blanket']],
    chosen: [
      [SAMIR, 0],
      [SAMIR, 1],
      [CHLOE, 2],
    ],
  },
  {
    section: 'Spring: first signs',
    name: 'A name for the heron',
    about: '<p>It has stood there since October. It should have a name.</p>',
    timeclose: -2 * DAY,
    showresults: 'closed',
    options: [['Sir Stands-a-lot'], ['Greta'], ['Number Nine']],
    chosen: [
      [LENA, 1],
      [SAMIR, 1],
      [CHLOE, 0],
    ],
  },
];

export const choiceFeature: KeepingFeature<{ choices: StoredChoice[]; choiceResponses: Response[] }> = {
  functions: {
    mod_choice_get_choices_by_courses: listsActivities('choice', 'choices', ({ id }, call) => find(call, id).settings),

    mod_choice_get_options: {
      params: { choiceid: id },
      answer({ choiceid }, call) {
        const choice = open(call, choiceid);
        // Before the opening time the list is empty rather than refused, unless a preview is
        // allowed. With `timeopen` 0 the options are shown at once.
        const isShown = call.site.now() >= choice.settings.timeopen || choice.settings.showpreview;
        return { options: isShown ? choice.options.map((option) => describe(call, choice, option)) : [] };
      },
    },

    mod_choice_get_results: {
      params: { choiceid: id },
      answer({ choiceid }, call) {
        const choice = open(call, choiceid);
        return { results: maySeeResults(call, choice) ? countResults(call, choice) : [] };
      },
    },

    mod_choice_submit_responses: {
      params: { choiceid: id, responses: z.array(id).min(1), known: z.array(id).optional() },
      answer({ choiceid, responses, known }, call) {
        const choice = open(call, choiceid);
        // All checks come before `removeResponses`, so a refused submission leaves the former
        // picks as they were. Nothing here waits, so no other submission can take the last place
        // between the check and the push.
        requireOpen(call, choice);
        if (!choice.settings.allowupdate && ownResponses(call, choice).length) {
          refuse('exists', 'You have chosen already, and this choice cannot be changed.');
        }
        // An id that belongs to another choice finds nothing here and is refused below.
        const options = responses.map((optionid) => choice.options.find((option) => option.id === optionid));
        if (!options.every((option) => option) || (!choice.settings.allowmultiple && responses.length > 1)) {
          refuse('invalidvalue', 'This cannot be chosen here.');
        }
        // `disabled` spares the options a user holds already, so those who are in a full one can
        // send it again.
        const full = options.find((option) => describe(call, choice, option!).disabled);
        if (full) {
          refuse('full', `“${full.text}” is full. Please choose something else.`);
        }
        refuseUnseenPick(call, choice, known);
        removeResponses(call, choice);
        // Read only now: `removeResponses` puts a new array into the records, and a reference
        // taken earlier would push into the old one.
        const { choiceResponses } = call.site.records;
        choiceResponses.push(...responses.map((optionid) => ({ optionid, userid: call.account.id })));
        return { responses };
      },
    },

    mod_choice_delete_responses: {
      params: { choiceid: id },
      answer({ choiceid }, call) {
        const choice = open(call, choiceid);
        requireOpen(call, choice);
        // Without this, taking a pick back would be a way round `allowupdate`, as the next one
        // would pass for the first.
        if (!choice.settings.allowupdate) {
          refuse('nopermission', 'This choice cannot be taken back.');
        }
        removeResponses(call, choice);
        return { status: true };
      },
    },

    mod_choice_log_view: logsViews('choice', 'choiceid'),
  },

  grades: {
    /** Whoever has chosen has taken part. */
    choice: (site, { instance, name }) => {
      const { options } = site.records.choices.find((choice) => choice.instance === instance)!;
      // Looks into the records at each call, so a grade follows picks made or taken back after the
      // grade item was built.
      const hasChosen = (userid: number) =>
        site.records.choiceResponses.some(
          (response) => response.userid === userid && options.some((option) => option.id === response.optionid),
        );
      return [{ itemNumber: 0, name, max: 2, gradeOf: (userid) => (hasChosen(userid) ? { grade: 2 } : undefined) }];
    },
  },

  tasks: {
    choice(call, { instance }) {
      const choice = find(call, instance);
      const { timeclose } = choice.settings;
      // Without a closing time nothing is due, hence no task.
      return timeclose
        ? { time: timeclose, isDone: ownResponses(call, choice).length > 0, action: 'Choose' }
        : undefined;
    },
  },

  dates: {
    choice(site, { instance }) {
      const { timeopen, timeclose } = site.records.choices.find((choice) => choice.instance === instance)!.settings;
      return [
        { type: 'open', time: timeopen },
        { type: 'close', time: timeclose },
      ];
    },
  },

  seed(school) {
    const choices: StoredChoice[] = [];
    const choiceResponses: Response[] = [];
    // `&&` keeps 0 as 0, meaning no limit, where adding would turn it into now. 9 days give now +
    // 777600; a negative `timeclose` lies in the past, so that choice is closed from the start.
    const date = (seconds: number) => seconds && school.now + seconds;
    // Runs on through all plans: the first takes 1 to 3, the second 4 to 6. Place 2 in the second
    // plan is thus stored as option 6.
    let nextId = 1;
    for (const { section, name, about, options, chosen = [], timeopen = 0, timeclose = 0, ...plan } of PLANS) {
      const place = school.records.sections.find((other) => other.name === section)!;
      const { instance } = school.addLesson(place, { type: 'choice', name, about });
      const stored = options.map(([text, maxanswers = 0]) => ({ id: nextId++, text, maxanswers }));
      const times = { timeopen: date(timeopen), timeclose: date(timeclose) };
      choices.push({ instance, settings: { ...SETTINGS, ...plan, ...times }, options: stored });
      choiceResponses.push(...chosen.map(([userid, option]) => ({ userid, optionid: stored[option].id })));
    }
    return { choices, choiceResponses };
  },
};

/**
 * Makes no check of access; `open` adds it for ids that a user sends.
 */
function find({ site }: UserCall, instance: number): StoredChoice {
  return site.records.choices.find((choice) => choice.instance === instance)!;
}

function open(call: UserCall, choiceid: number): StoredChoice {
  return find(call, openActivity(call, 'choice', choiceid).instance);
}

/**
 * A choice is open from the second `timeopen` up to, but without, the second `timeclose`.
 */
function requireOpen({ site }: UserCall, { settings: { timeopen, timeclose } }: StoredChoice): void {
  if (site.now() < timeopen || (timeclose && site.now() >= timeclose)) {
    refuse('notopen', 'This choice is not open at the moment.');
  }
}

function responsesTo({ site }: UserCall, { options }: StoredChoice): Response[] {
  return site.records.choiceResponses.filter(({ optionid }) => options.some((option) => option.id === optionid));
}

function ownResponses(call: UserCall, choice: StoredChoice): Response[] {
  return responsesTo(call, choice).filter(({ userid }) => userid === call.account.id);
}

/** What the same work did before counts as seen. */
function refuseUnseenPick(call: UserCall, choice: StoredChoice, known?: readonly number[]): void {
  // Keeps a submission from overwriting a pick its sender did not know of. `known` holds what the
  // sender took for the current picks; when it is left out, nothing is checked. With picks [5], a
  // `known` of [4] is refused unless `earlier.responses` is [5].
  const { earlier } = call as { readonly earlier?: { readonly responses?: readonly number[] } };
  const picked = ownResponses(call, choice).map(({ optionid }) => optionid);
  // Order plays no part, and an empty list fits a user who has picked nothing.
  const isPicked = (ids: readonly number[]) => ids.length === picked.length && ids.every((one) => picked.includes(one));
  if (known && !isPicked(known) && !(earlier && isPicked(earlier.responses ?? []))) {
    refuse('changed', 'You have chosen something else meanwhile.');
  }
}

function removeResponses(call: UserCall, choice: StoredChoice): void {
  const own = ownResponses(call, choice);
  const { records } = call.site;
  records.choiceResponses = records.choiceResponses.filter((response) => !own.includes(response));
}

function describe(
  call: UserCall,
  choice: StoredChoice,
  { id: optionid, text, maxanswers }: StoredChoice['options'][number],
): ChoiceOption {
  const responses = responsesTo(call, choice).filter((response) => response.optionid === optionid);
  const checked = responses.some(({ userid }) => userid === call.account.id);
  // With 2 places and 1 response the option is free; the second response fills it, and it is then
  // disabled for everybody but those two.
  const isFull = choice.settings.limitanswers && responses.length >= maxanswers;
  return { id: optionid, text, countanswers: responses.length, maxanswers, checked, disabled: isFull && !checked };
}

function maySeeResults(call: UserCall, choice: StoredChoice): boolean {
  // `closed` needs an actual closing time, since with 0 the choice does not end. Teachers of the
  // course see the results whatever the setting.
  const { showresults, timeclose } = choice.settings;
  return (
    showresults === 'always' ||
    (showresults === 'answered' && ownResponses(call, choice).length > 0) ||
    (showresults === 'closed' && timeclose > 0 && call.site.now() >= timeclose) ||
    roleIn(call, openActivity(call, 'choice', choice.instance).courseid) === 'teacher'
  );
}

function countResults(call: UserCall, choice: StoredChoice): ChoiceResult[] {
  const responses = responsesTo(call, choice);
  // Shares are of people, not of picks, so where several picks are allowed they may add up to more
  // than 100: if one person takes A and B and another takes C, each option gets 50, or 150 in all.
  // With no responses the share is set to 0 to avoid dividing by zero.
  const people = new Set(responses.map(({ userid }) => userid)).size;
  return choice.options.map(({ id: optionid, text }) => {
    const chosen = responses.filter((response) => response.optionid === optionid);
    return {
      text,
      numberofuser: chosen.length,
      percentageamount: people ? (100 * chosen.length) / people : 0,
      userresponses: choice.settings.publish ? chosen.map(({ userid }) => personOf(call.site, userid)) : [],
    };
  });
}

function personOf(site: SiteState, userid: number): ChoiceResult['userresponses'][number] {
  // Relies on each response belonging to an account in the records.
  const { fullname, profileimageurl } = site.personOf(site.records.accounts.find(({ id }) => id === userid)!);
  return { userid, fullname, profileimageurl };
}
