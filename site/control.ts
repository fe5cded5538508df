/*
 * Lets tests steer a site by name: look into its records, change them, or have later calls fail.
 * Each entry of the table pairs a strict schema with a function on the site's state, the same
 * state that requests use, so a change shows at the next call. Faults and delays are only left
 * with `disturbances`, whose `around` picks them up later. What is thrown reaches callers in the
 * same process as it is, while `/control` answers it with status 400.
 */
import type { OpenFunctionName, SiteFunctionName } from '@contract/functions';
import { z } from 'zod';
import { moduleContext } from './files';
import { push } from './notify';
import type { SiteRecords } from './records';
import { answerUser } from './service';
import { APP_SERVICE, makeToken } from './sign-in';
import type { SiteSettings } from './settings';
import type { SiteState } from './state';

/**
 * At run time these three check for a string and no more. A misspelt function name parses, and its
 * fault then waits for a call that does not come.
 */
const functionName = z.custom<SiteFunctionName | OpenFunctionName>((value) => typeof value === 'string');
const recordName = z.custom<keyof SiteRecords>((value) => typeof value === 'string');
const settingName = z.custom<keyof SiteSettings>((value) => typeof value === 'string');
const anyRecord = z.record(z.string(), z.unknown());

/** A function, or the path of an address that is none; neither: all. */
const target = { function: functionName.optional(), address: z.string().optional() };
const times = z.int().positive().default(1);

/**
 * The lists of the records that each kind empties. Their items must carry `userid`, by which
 * `expire` picks them.
 */
const EXPIRING = {
  token: ['tokens'],
  code: ['signInCodes', 'phoneCodes'],
  key: ['windowKeys', 'mailKeys'],
} as const;

/** What tests may do to a site. All of it holds until the next reset. */
const CONTROLS = {
  reset: control({}, (site) => site.reset()),

  accounts: control({}, ({ records }) =>
    records.accounts.map(({ id, username, password }) => {
      // One course as a teacher is enough: who teaches one and learns in two others is listed as a
      // teacher.
      const teaches = records.enrolments.some(({ userid, role }) => userid === id && role === 'teacher');
      return { id, username, password, role: teaches ? 'teacher' : 'student' };
    }),
  ),

  calls: control({ function: functionName.optional(), clear: z.boolean().optional() }, ({ calls }, parameters) => {
    // `of` builds a new array, so clearing leaves this answer whole. Clearing drops all calls,
    // also those of functions that were not asked for.
    const found = calls.of(parameters.function);
    if (parameters.clear) {
      calls.clear();
    }
    return found;
  }),

  /** The SMS and mails that the site would have sent. */
  outbox: control({ to: z.string().optional(), clear: z.boolean().optional() }, ({ records }, { to, clear }) => {
    // `to` narrows the answer only: clearing drops the messages to others as well.
    const found = records.outbox.filter((message) => !to || message.to === to);
    if (clear) {
      records.outbox = [];
    }
    return found;
  }),

  /** With `status` the answer is a page and no record, also when it is 200. */
  fail: control(
    {
      ...target,
      kind: z.enum(['refused', 'session', 'policy', 'maintenance', 'notoffered']).default('refused'),
      error: z.string().default('This did not work.'),
      errorcode: z.string().default('nopermission'),
      available: z.literal(1).optional(),
      status: z.int().optional(),
      times,
    },
    ({ disturbances }, { function: name, address = name, status, times, ...error }) =>
      status ? disturbances.answerPage(address, times, status) : disturbances.refuse(address, times, error),
  ),

  answer: control({ ...target, answer: anyRecord, times }, ({ disturbances }, parameters) =>
    disturbances.answer(parameters.function ?? parameters.address, parameters.times, parameters.answer),
  ),

  drop: control({ ...target, when: z.enum(['before', 'after']), times }, ({ disturbances }, parameters) =>
    disturbances.breakOff(parameters.function ?? parameters.address, parameters.times, parameters.when),
  ),

  /** Ends all of this. */
  calm: control({}, ({ disturbances }) => disturbances.end()),

  delay: control({ ...target, milliseconds: z.int32() }, ({ disturbances }, parameters) =>
    disturbances.delay(parameters.function ?? parameters.address, parameters.milliseconds),
  ),

  /** Switches a function or a feature, named by its key. */
  offer: control(
    { function: functionName.optional(), feature: z.string().optional(), on: z.boolean() },
    ({ switchedOff, settings }, { function: name, feature, on }) => {
      // Splitting an empty text gives one empty name. Unfiltered, it would come back as a leading
      // comma.
      const features = new Set(settings.disabledfeatures.split(',').filter(Boolean));
      // Both sets hold what is off, hence `!on`: with `on: true` and the feature `b`, the text
      // `a,b` becomes `a`.
      toggle(switchedOff, name, !on);
      toggle(features, feature, !on);
      // `features` is a copy, unlike `switchedOff`, so it has to be written back.
      settings.disabledfeatures = [...features].join(',');
    },
  ),

  /** Without a value the setting is taken away. */
  configure: control({ name: settingName, value: z.unknown() }, ({ settings }, { name, value }) => {
    Object.assign(settings, { [name]: value });
  }),

  maintenance: control({ on: z.boolean(), message: z.string().optional() }, ({ settings }, { on, message }) => {
    // A message left out overwrites the earlier one with undefined, and the page falls back to its
    // own text.
    Object.assign(settings, { maintenanceenabled: on, maintenancemessage: message });
  }),

  /** Ends the tokens of a user, or the codes and keys that were not used yet. */
  expire: control({ userid: z.int(), what: z.enum(['token', 'code', 'key']) }, ({ records }, { userid, what }) => {
    for (const list of EXPIRING[what]) {
      Object.assign(records, { [list]: records[list].filter((item) => item.userid !== userid) });
    }
  }),

  /** Does a call as that user. */
  act: control({ userid: z.int(), function: functionName, args: anyRecord.default({}) }, (site, { userid, ...call }) =>
    answerUser(site, call, makeToken(site, userid, APP_SERVICE)),
  ),

  read: control({ record: recordName, where: anyRecord.default({}) }, ({ records }, { record, where }) =>
    records[record].filter((item) =>
      Object.entries(where).every(([name, value]) => (item as unknown as Record<string, unknown>)[name] === value),
    ),
  ),

  write: control({ record: recordName, id: z.int(), values: anyRecord }, ({ records }, { record, id, values }) => {
    // Records without an `id` are never found here, so for their lists this ends in the error
    // below.
    const found = records[record].find((item) => 'id' in item && item.id === id);
    if (!found) {
      throw new Error(`There is no ${id} in ${record}.`);
    }
    Object.assign(found, values);
  }),

  add: control({ record: recordName, values: anyRecord }, ({ records }, { record, values }) => {
    // Nothing is filled in or checked for duplicates: the caller gives the whole record, with its
    // id.
    (records[record] as object[]).push(values);
  }),

  /** Adds sections to a course, each with so many pages. */
  fill: control({ courseid: z.int(), sections: z.int(), modules: z.int() }, (site, { courseid, sections, modules }) => {
    const { records } = site;
    for (let section = 1; section <= sections; section++) {
      // Ids follow from the counters alone: page 3 of section 2 gets 1002003. They stay apart up
      // to 1000 pages a section, and a second call repeats them.
      const id = 1000 + section;
      const plan = { ...records.sections[0], id, courseid, section: 100 + section, name: `Week ${section}` };
      records.sections.push(plan);
      for (let number = 1; number <= modules; number++) {
        const moduleid = id * 1000 + number;
        const place = {
          id: moduleid,
          instance: moduleid,
          courseid,
          sectionid: id,
          name: `Reading ${section}.${number}`,
        };
        // The second module is the pattern and has to be a page, as the file below belongs to
        // `mod_page`. `place` comes last to win over the copied ids.
        records.modules.push({ ...records.modules[1], ...place });
        records.files.push({
          contextid: moduleContext(moduleid),
          component: 'mod_page',
          area: 'content',
          filepath: '/',
          filename: 'index.html',
          mimetype: 'text/html',
          timemodified: site.now(),
          content: new TextEncoder().encode(`<p>What we read in part ${section}.${number}.</p>`),
        });
      }
    }
  }),

  /** `site` is the digest of an account. */
  push: control(
    { userid: z.int(), title: z.string(), message: z.string(), notif: z.literal([0, 1]), site: z.string().optional() },
    (site, { userid, site: digest, ...message }) => push(site, userid, message, digest),
  ),

  clock: control({ seconds: z.int() }, (site, { seconds }) => {
    site.clockMoved += seconds;
  }),
};

type Controls = typeof CONTROLS;
export type ControlName = keyof Controls;
/**
 * Input and not output: what has a default, such as `times`, may be left out.
 */
export type ControlParameters<Name extends ControlName> = z.input<Controls[Name]['parameters']>;
export type ControlResult<Name extends ControlName> = ReturnType<Controls[Name]['run']>;

/**
 * A name that is not in the table fails at the lookup, an unknown or wrong parameter at `parse`,
 * both before the site is touched. The casts are needed because the compiler cannot tie a schema
 * to the function of the same entry.
 */
export function runControl<Name extends ControlName>(
  site: SiteState,
  name: Name,
  parameters: ControlParameters<Name>,
): ControlResult<Name> {
  const { parameters: check, run } = CONTROLS[name];
  return run(site, check.parse(parameters) as never) as ControlResult<Name>;
}

/**
 * Infers the parameters of `run` from the shape. Strict, so that a misspelt parameter is refused
 * rather than dropped. It must stay a function declaration, as the table above calls it while the
 * module loads.
 */
function control<Shape extends z.ZodRawShape, Result>(
  shape: Shape,
  run: (site: SiteState, parameters: z.output<z.ZodObject<Shape, z.core.$strict>>) => Result,
) {
  return { parameters: z.strictObject(shape), run };
}

function toggle(names: Set<string>, name: string | undefined, on: boolean): void {
  if (name && on) {
    names.add(name);
  } else if (name) {
    names.delete(name);
  }
}
