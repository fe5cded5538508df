/*
 * Lists the assignments of a whole class in one section, as plain data for seedAssignments. write
 * covers the usual case, one text handed in and perhaps graded by Marta. Where a work differs, its
 * entry spreads the result of write and sets fields after it, so the order inside such an object
 * matters. Team works and the reopened attempt are written out in full, since write takes neither
 * the name of a group nor an attempt. choices makes the numbered labels that grades and outcomes
 * point to. Both functions run while the list is built, at import.
 */
import { MARTA } from '../../../seed/course-plans';
import { drawPdf } from '../../../seed/pdf';
import { AMINA, ELIF, FINN, HUGO, MEI, NOAH, OSKAR, PRIYA, THEODORA, TOMAS, YARA } from '../../../seed/weather-class';
import { FILES, type Plan, TEXT, type Work } from './plan';

/**
 * addAssignment looks the section up by this name. Because each plan here carries it, each gets a
 * new lesson, and none is searched for by its title.
 */
const SECTION = 'Looking up';

/**
 * The status is 'submitted' until the caller overrides it, as the drafts of Hugo and Mei do after
 * the spread. Files can go to two places: those inside graded come back with the grade, those
 * beside the spread are the learner's own. Yara's fog has both, with one PDF handed in, one
 * annotated and one returned, so moving a files entry across that bracket changes whose it is.
 */
function write(by: number, daysAgo: number, text: string, graded?: Omit<NonNullable<Work['graded']>, 'by'>): Work {
  // The text goes into the paragraph as it is, so a < or & in it would be read as markup.
  const texts = { onlinetext: `<p>${text}</p>` };
  // Without graded the field stays undefined, and addWork stores no grade. With it, a missing
  // daysAgo means one day after the work: Amina's text on the weather is 4 days old, so its grade
  // is 3 days old. Priya's grade names 3 days itself while her text is 1 day old, which makes the
  // work newer than its grade. Tomas gets a comment without a grade.
  return { by, status: 'submitted', daysAgo, texts, graded: graded && { by: MARTA, ...graded } };
}

/** What a whole class hands in, and one teacher grades. */
export const WEATHER_LESSONS: readonly Plan[] = [
  {
    section: SECTION,
    name: 'One week of weather',
    about: `<p>Measure at eight each morning for a week: temperature, wind, clouds. Then write three sentences about what
      surprised you.</p>`,
    submissiondrafts: true,
    maxattempts: 3,
    attemptreopenmethod: 'manual',
    duedate: -1,
    cutoffdate: 6,
    work: [
      {
        ...write(NOAH, 2, 'It was coldest on the clear night, not on the snowy one. The clouds are a blanket.'),
        files: { 'Noah, my table.pdf': drawPdf('One week on the roof', 'Mon 4, Tue 3, Wed -2, Thu 1, Fri 5') },
      },
      write(AMINA, 4, 'The wind turned on Wednesday, and the rain came three hours later. Now I watch the flag.', {
        grade: 19,
        comment: '<p>You have found out what sailors know. Bring the flag on Friday!</p>',
      }),
      write(OSKAR, 1, 'I forgot Thursday, so I asked Yara. It was 1 degree. My own thermometer shows too much.'),
      // Has looked into it once more after the grade.
      write(PRIYA, 1, 'I measured in the sun first. Here is the week again, in the shade this time.', {
        grade: 11,
        comment: '<p>Was your thermometer in the sun? Have another look at page one.</p>',
        daysAgo: 3,
      }),
      { ...write(HUGO, 3, 'Monday: cold. Tuesday: colder.'), status: 'draft' },
      {
        ...write(YARA, 3, 'Fog is a cloud that is too lazy to go up. It went away when the sun reached the gate.', {
          grade: 17.5,
          comment: '<p>Lazy is a good word for it. What made it get up?</p>',
          annotated: {
            'Fog at the gate, with notes.pdf': drawPdf('Fog at the gate', '7:40 white', '8:10 gone', 'Marta: Why?'),
          },
          files: { 'How fog begins.pdf': drawPdf('How fog begins', 'Cold ground, wet air, no wind.') },
        }),
        files: { 'Fog at the gate.pdf': drawPdf('Fog at the gate', '7:40 white', '8:10 gone') },
      },
      { ...write(MEI, 1, 'Seven mornings, seven drawings. I still have to write down the wind.'), status: 'draft' },
      write(ELIF, 2, 'On five of seven days the birds were right and the forecast was not.'),
      write(TOMAS, 6, 'It rained.', { comment: '<p>So it did. Now tell me on which days, and how much.</p>' }),
      { by: TOMAS, status: 'reopened', attempt: 2, daysAgo: 5 },
    ],
  },
  {
    section: SECTION,
    name: 'What does this cloud promise?',
    about: '<p>Take a photo of a cloud, say what kind it is, and what the weather did three hours later.</p>',
    parts: [TEXT, FILES],
    duedate: 2,
    gradeInfo: {
      method: 'simple',
      grade: 3,
      scale: choices('Not yet', 'Good', 'Wonderful'),
      outcomes: [
        { name: 'Can name the main kinds of clouds', itemNumber: 1000, options: choices('With help', 'Alone') },
        { name: 'Checks a forecast against what happened', itemNumber: 1001, options: choices('With help', 'Alone') },
      ],
    },
    work: [
      write(FINN, 1, 'A tower with a flat top. Three hours later I was wet.'),
      write(MEI, 2, 'Small white ones in rows, like fish. It stayed dry.', {
        grade: 3,
        comment: '<p>Like fish!</p>',
        outcomes: { 1000: 2, 1001: 1 },
      }),
      write(THEODORA, 1, 'Grey from one end to the other. It promised rain, and kept its word.'),
    ],
  },
  {
    section: SECTION,
    name: 'A forecast, unsigned',
    about: '<p>What will the weather be on Friday, and why? I read your forecasts without your names.</p>',
    parts: [TEXT],
    blindmarking: true,
    markingworkflow: true,
    duedate: 1,
    work: [
      write(NOAH, 1, 'Dry. The wind comes from the east, and there is nothing but fields.'),
      write(YARA, 2, 'Rain after lunch. My grandfather’s knee says so, and it was right four times.'),
      write(ELIF, 1, 'Fog until nine, then sun. It has been the same for three days.', {
        grade: 18,
        comment: '<p>Three days are a good reason.</p>',
        workflowstate: 'inreview',
        daysAgo: 0,
      }),
    ],
  },
  {
    section: SECTION,
    name: 'A map of the wind',
    about: '<p>Where on our hill does the wind turn? One map for each group.</p>',
    teamsubmission: true,
    submissiondrafts: true,
    duedate: 4,
    work: [
      {
        by: 'The roof',
        status: 'submitted',
        daysAgo: 1,
        texts: { onlinetext: '<p>It turns twice: at the tower, and behind the gym.</p>' },
        files: { 'The wind on the roof.pdf': drawPdf('The wind on the roof', 'Each arrow is one minute.') },
      },
      {
        by: 'The gate',
        status: 'draft',
        daysAgo: 2,
        texts: { onlinetext: '<p>At the gate it always comes from where you are going.</p>' },
        submitters: [],
      },
    ],
  },
  {
    section: SECTION,
    name: 'Explain a rainbow to a child of six',
    about:
      '<p>Five sentences, no word that a child of six does not know. I grade it with the table from the lesson.</p>',
    parts: [TEXT],
    duedate: -2,
    gradeInfo: { method: 'rubric', grade: 12, scale: [], outcomes: [] },
    work: [
      write(OSKAR, 3, 'The sun is behind you. The rain is in front of you. The drops throw the light back to you.'),
      write(AMINA, 4, 'Light is a box of pencils. The rain opens the box.', {
        grade: 12,
        comment: '<p>I will use the box of pencils from now on.</p>',
        details: `<table><tr><th>Five sentences</th><td>4 / 4</td></tr><tr><th>Only easy words</th><td>4 / 4</td></tr>
          <tr><th>It is right</th><td>4 / 4</td></tr></table>`,
      }),
    ],
  },
];

/**
 * This has to stay a function declaration: the list above calls it while the module loads, and a
 * const down here would not be ready by then.
 */
function choices(...labels: string[]): { value: number; label: string }[] {
  // Values count from 1 in the order of the labels, so 'Not yet', 'Good' and 'Wonderful' are 1, 2
  // and 3. Mei's grade of 3 is therefore 'Wonderful', and her outcomes 2 and 1 are 'Alone' for the
  // first and 'With help' for the second. Moving a label changes what the recorded numbers say.
  return labels.map((label, index) => ({ value: index + 1, label }));
}
