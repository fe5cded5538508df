/*
 * Turns the plans in DATABASES into the sample records of the activity. seedDatabases hands one
 * records object through addDatabase, addEntry and makeContent, which fill it in place and store
 * pictures and files with the school. Ids are derived from how many records are already there and
 * from the place of a field in its plan, so reordering plans, fields or entries changes ids. Times
 * in the plans are relative and become real ones by adding the school's now.
 */
import type { DatabaseField } from '@contract/database';
import { moduleContext } from '../../files';
import type { Module } from '../../records/courses';
import type { School } from '../../seed/courses';
import { CHLOE, LENA, SAMIR } from '../../seed/course-plans';
import { RIPPLES, drawFind } from './drawings';
import { FINDS } from './finds';
import type { DataRecords, DatabaseSettings, StoredContent, StoredDatabase } from './records';

/**
 * The settings are laid over the defaults of addDatabase, so a field is optional unless they say
 * required.
 */
type FieldPlan = readonly [name: string, type: string, settings?: Partial<DatabaseField>];
/** The value of a field, or all that is known of it. */
type ValuePlan = string | number | (Partial<StoredContent> & { picture?: string; file?: readonly [string, string] });

interface EntryPlan {
  by: number;
  daysAgo: number;
  /** Missing: for everybody. */
  group?: string;
  /**
   * Missing means approved, as addEntry fills in true.
   */
  approved?: boolean;
  /** By the names of the fields. */
  values: Readonly<Record<string, ValuePlan>>;
}

/**
 * Through the Partial a plan may set requiredtoview and requiredtoadd; left out, both become 0 and
 * nobody owes entries.
 */
interface DatabasePlan extends Partial<Omit<StoredDatabase, 'instance' | 'settings' | 'fields'>> {
  name: string;
  /** Missing: the activity is there. */
  section?: string;
  about?: string;
  groupmode?: Module['groupmode'];
  /**
   * Just what differs from OPEN; addDatabase fills in the rest.
   */
  settings: Partial<DatabaseSettings>;
  /**
   * The position in this list gives a field its id.
   */
  fields: readonly FieldPlan[];
  entries: readonly EntryPlan[];
}

const HOUR = 60 * 60;
const DAY = 24 * HOUR;
const MEGABYTE = 1024 * 1024;
/**
 * The starting point for the settings of each database. A time of 0 sets no limit and is kept as 0
 * by addDatabase, and the empty addtemplate is replaced there by a generated form.
 */
const OPEN: DatabaseSettings = {
  timeavailablefrom: 0,
  timeavailableto: 0,
  approval: false,
  comments: false,
  csstemplate: '',
  listtemplateheader: '',
  listtemplate: '',
  listtemplatefooter: '',
  singletemplate: '',
  addtemplate: '',
  asearchtemplate: '',
};

/**
 * Name and Picture have to stay the first two, because FACTS cuts them off by position. The
 * entries refer to these fields by exact name, and a value under a name that is not here would be
 * left out without an error.
 */
const FIND_FIELDS: readonly FieldPlan[] = [
  ['Name', 'text', { required: true }],
  ['Picture', 'picture', { maxSizeBytes: 5 * MEGABYTE, width: 320, height: 240 }],
  ['Seen on', 'date'],
  ['How many', 'number'],
  [
    'It was',
    'checkbox',
    { options: ['Swimming', 'Flying', 'Sitting still', 'Eating', 'Hunting', 'Hiding', 'Growing', 'Singing'] },
  ],
  ['Part of the pond', 'radiobutton', { options: ['Reeds', 'Footbridge', 'Deep end'] }],
  ['Kind', 'menu', { options: ['Amphibian', 'Insect', 'Snail or mussel', 'Plant', 'Bird'] }],
  [
    'Seen with',
    'multimenu',
    { options: ['Bare eyes', 'Bare ears', 'A net', 'A magnifying glass', 'Binoculars', 'A torch'] },
  ],
  ['Where', 'latlong'],
  ['Notes', 'textarea'],
  ['Field notes', 'file', { maxSizeBytes: 5 * MEGABYTE }],
  ['Read more', 'url'],
];
/**
 * The words have to be spelled as in the options of the Kind field, since a search for one of
 * those options compares the whole value.
 */
const KINDS = {
  newt: 'Amphibian',
  frog: 'Amphibian',
  dragonfly: 'Insect',
  snail: 'Snail or mussel',
  lily: 'Plant',
  bird: 'Bird',
};
/**
 * Starts at 'Seen on'. The page of a single find shows name and picture above its table, and the
 * table gets one row for each of these.
 */
const FACTS = FIND_FIELDS.slice(2).map(([name]) => name);

/** Times are seconds from now. */
const DATABASES: readonly DatabasePlan[] = [
  {
    name: 'Our finds',
    settings: {
      approval: true,
      comments: true,
      listtemplateheader: '<h2>What lives in our pond</h2><div class="finds">',
      // The names of fields are not written as the form has them, which the site does not mind.
      listtemplate: `<div class="find" id="find"><div class="find-picture">[[picture]]</div><div class="find-text">
        <h3>[[name]]</h3><p>[[kind]], [[part of the pond]]</p>
        <p class="find-author">##userpicture## ##user##<br>##timeadded##</p><p>##comments##</p><p>##more## ##edit## ##delete## ##approve## ##disapprove##</p></div></div>`,
      listtemplatefooter: '</div>',
      singletemplate: `<div class="find-whole"><h2>[[Name]]</h2>[[Picture]]<p class="find-author">##userpicture## ##user##</p>
        <table>${FACTS.map((name) => `<tr><th scope="row">${name}</th><td>[[${name}]]</td></tr>`).join('')}</table>
        <p class="find-author">Added: ##timeadded##<br>Changed: ##timemodified##</p>
        <p>##edit## ##delete## ##approve## ##disapprove##</p></div>`,
      asearchtemplate: [
        askFor('First name', '##firstname##'),
        askFor('Last name', '##lastname##'),
        ...FIND_FIELDS.map(([name]) => askFor(name)),
      ].join(''),
      csstemplate: `.finds { background: url("@@files@@/ripples.svg"); }
        .find { display: flex; gap: 12px; margin-bottom: 12px; padding: 12px; border: 1px solid #c5d6d8; border-radius: 8px; background: #fff; }
        .find-picture { flex: 0 0 35%; }
        .find h3, .find-whole h2, .find p { margin: 0 0 6px; }
        .find-author { color: #4b5a63; font-size: 0.875rem; }
        @media (min-width: 600px) {
          .finds { display: grid; grid-template-columns: 1fr 1fr; gap: 12px; }
          .find { margin: 0; }
        }`,
    },
    fields: FIND_FIELDS,
    entries: FINDS.map(({ name, motif, by, daysAgo, count, did, place, seenWith, notes }, index) => ({
      by,
      daysAgo,
      // The newest of the others waits for the teacher.
      approved: index !== 1,
      values: {
        Name: name,
        Picture: { picture: drawFind(motif), alttext: `A drawing: ${name}` },
        'Seen on': -daysAgo * DAY - 2 * HOUR,
        'How many': String(count),
        'It was': did,
        'Part of the pond': place,
        Kind: KINDS[motif],
        'Seen with': seenWith,
        Where: { north: 52.5163 + index / 10_000, east: 13.3777 - index / 10_000 },
        Notes: `<p>${notes}</p>`,
        ...(index % 6 ? {} : { 'Field notes': { file: ['notes.txt', `${name}: ${count}, ${place}`] as const } }),
        ...(index % 5 ? {} : { 'Read more': 'https://pond.example/guide' }),
      },
    })),
  },
  {
    name: 'Nest boxes',
    section: 'Spring: first signs',
    about: '<p>Each group looks after its own boxes.</p>',
    groupmode: 2,
    settings: {
      listtemplate: '<p><strong>[[Box]]</strong>: [[Lives there]] ##more## ##edit## ##delete##</p>',
      singletemplate: '<h2>[[Box]]</h2><p>[[Lives there]]</p><p>##user##, ##timeadded##</p>',
    },
    fields: [
      ['Box', 'text', { required: true }],
      ['Lives there', 'menu', { options: ['Nobody yet', 'Great tits', 'Starlings', 'A bat'] }],
    ],
    entries: [
      { by: LENA, daysAgo: 2, group: 'North bank', values: { Box: 'Box 1, old oak', 'Lives there': 'Great tits' } },
      { by: CHLOE, daysAgo: 3, group: 'North bank', values: { Box: 'Box 2, shed', 'Lives there': 'A bat' } },
      { by: LENA, daysAgo: 4, group: 'North bank', values: { Box: 'Box 3, gate', 'Lives there': 'Nobody yet' } },
    ],
  },
  {
    name: 'Birds in winter',
    section: 'Summer: the crowded pond',
    about: '<p>We counted from December to February.</p>',
    settings: {
      timeavailablefrom: -200 * DAY,
      timeavailableto: -90 * DAY,
      listtemplate: '<p>[[Bird]]: [[Number]]</p>',
    },
    fields: [
      ['Bird', 'text'],
      ['Number', 'number'],
    ],
    entries: [{ by: SAMIR, daysAgo: 100, values: { Bird: 'Robin', Number: '3' } }],
  },
  {
    name: 'Right angles around us',
    section: 'Twelve knots',
    about: '<p>Find one in every room of the school.</p>',
    settings: { timeavailablefrom: 9 * DAY, listtemplate: '<p>[[Room]]</p>' },
    fields: [['Room', 'text']],
    entries: [],
  },
  {
    name: 'Books to pass on',
    section: 'This month',
    about: '<p>Bring two books, then see what the others brought.</p>',
    requiredtoview: 2,
    requiredtoadd: 3,
    settings: {
      listtemplate: '<p><strong>[[Title]]</strong> ##user## ##edit## ##delete##</p>',
      singletemplate: '<h2>[[Title]]</h2><p>##user##</p>',
    },
    fields: [['Title', 'text', { required: true }]],
    entries: [
      { by: LENA, daysAgo: 2, values: { Title: 'The salt road' } },
      { by: CHLOE, daysAgo: 3, values: { Title: 'Nine and a half maps' } },
      { by: CHLOE, daysAgo: 4, values: { Title: 'A winter in the lighthouse' } },
    ],
  },
];

/** One after the other, since a table is too wide for large letters on a phone. */
function askFor(name: string, place = `[[${name}]]`): string {
  // For 'Box' the place is '[[Box]]', the mark for the field of that name. The search form passes
  // its own place for the author's names, which are no fields and use marks such as
  // '##firstname##'.
  return `<h2>${name}</h2><div>${place}</div>`;
}

export function seedDatabases(school: School): DataRecords {
  const records: DataRecords = { databases: [], databaseEntries: [] };
  // One after the other in the order of the plans, since each database takes its ids from the
  // number of those before it.
  DATABASES.forEach((plan) => addDatabase(school, records, plan));
  return records;
}

function addDatabase(school: School, records: DataRecords, plan: DatabasePlan): void {
  const { name, section, about, groupmode, requiredtoview = 0, requiredtoadd = 0, entries } = plan;
  // With a section the activity is created there; without one it has to exist already and is found
  // by its name, as for 'Our finds'.
  const module = section
    ? school.addLesson(school.findSection(section), { type: 'data', name, about, groupmode })
    : school.findLesson(name);
  // Has to be read before the push below. The first database numbers its fields from 100, the
  // second from 200, so up to 100 fields fit without touching the next range.
  const first = (records.databases.length + 1) * 100;
  const fields = plan.fields.map(([name, type, settings], index) => {
    return { id: first + index, name, type, required: false, ...settings };
  });
  // Later spreads win: the generated form replaces the empty one in OPEN, and a plan could still
  // bring its own. This makes a new object, so setting the times below leaves OPEN and the plan as
  // they are.
  const settings = { ...OPEN, addtemplate: fields.map((field) => askFor(field.name)).join(''), ...plan.settings };
  // The && keeps 0 as 0, meaning no limit, where a plain sum would turn it into now. An offset of
  // -90 * DAY becomes the moment 90 days ago.
  const date = (seconds: number) => seconds && school.now + seconds;
  settings.timeavailablefrom = date(settings.timeavailablefrom);
  settings.timeavailableto = date(settings.timeavailableto);
  // The picture is stored only for a database with styles of its own. Its address is known once it
  // is added, so the placeholder is swapped here; replace with a string changes the first
  // occurrence, and the template has one.
  if (settings.csstemplate) {
    const address = school.files.addPicture(moduleContext(module.id), 'mod_data', 'templates', 'ripples.svg', RIPPLES);
    settings.csstemplate = settings.csstemplate.replace('@@files@@/ripples.svg', address);
  }
  records.databases.push({ instance: module.instance, settings, requiredtoview, requiredtoadd, fields });
  entries.forEach((entry) => addEntry(school, records, module, fields, entry));
}

function addEntry(
  school: School,
  { databaseEntries }: DataRecords,
  module: Module,
  fields: readonly DatabaseField[],
  { by: userid, daysAgo, group, approved = true, values }: EntryPlan,
): void {
  // The list is shared by all databases, so entry ids run on across them and are not counted anew
  // for each.
  const id = databaseEntries.length + 1;
  const timecreated = school.now - daysAgo * DAY;
  // Contents follow the order of the fields, not that of the plan, and a field without a value
  // gets no content at all. The content id joins both ids: entry 7 and field 102 give 7102. That
  // stays unique as long as field ids are below 1000, which holds for up to nine databases.
  const contents = fields
    .filter(({ name }) => name in values)
    .map((field) => makeContent(school, module, field, id * 1000 + field.id, values[field.name]));
  // An entry without a group, or with a name that no group has, gets 0 and is meant for everybody.
  const groupid = school.records.groups.find(({ name }) => name === group)?.id ?? 0;
  const entry = { id, instance: module.instance, groupid, userid, timecreated, timemodified: timecreated };
  databaseEntries.push({ ...entry, approved, contents });
}

function makeContent(
  { files, now }: School,
  module: Module,
  { id: fieldid }: DatabaseField,
  id: number,
  plan: ValuePlan,
): StoredContent {
  // A bare number is an offset in seconds from now, a string is kept as it is. That is why counts
  // are written as strings: the number 3 would be stored as the time three seconds from now.
  if (typeof plan !== 'object') {
    return { id, fieldid, value: String(typeof plan === 'number' ? now + plan : plan) };
  }
  // What is left in content, such as alttext or north and east, goes into the record unchanged;
  // picture and file are taken out because they become stored files.
  const { picture, file, ...content } = plan;
  const place = [moduleContext(module.id), 'mod_data', 'content'] as const;
  if (picture) {
    // The content id is passed as the item id of the file, by which describeContent finds it
    // again.
    files.add(...place, 'find.svg', 'image/svg+xml', picture, id);
  }
  if (file) {
    files.add(...place, file[0], 'text/plain', file[1], id);
  }
  // A content with a file has the file's name as its value, and a position has an empty one. The
  // spread comes last, so a value given in the plan would win.
  return { id, fieldid, value: picture ? 'find.svg' : (file?.[0] ?? ''), ...content };
}
