/*
 * Fills the wiki records of a new school from the plans below. For each plan the activity is found
 * or made, its pictures are stored, and then its subwikis and pages are added with the addresses
 * of those pictures in their text. The records grow as the plans are worked through, and ids are
 * taken from their length, so the order of the plans decides the ids.
 */
import { moduleContext } from '../../files';
import { CHLOE, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import type { School } from '../../seed/courses';
import { type Motif, drawCover } from '../../seed/pictures';
import type { WikiRecords } from './records';

const HOUR = 60 * 60;

/** Markup. "@@files@@/" stands before the name of a picture. */
type PagePlan = readonly [title: string, by: number, hoursAgo: number, content: string];

/**
 * A wiki to be seeded, with the pages that it has from the start.
 */
interface WikiPlan {
  /** Name of the section; missing where the course has the wiki already. */
  section?: string;
  /**
   * Without a section, the activity is looked up by this name.
   */
  name: string;
  about?: string;
  /**
   * Goes to a newly made activity only, as does about; a plan without a section has no use for
   * either.
   */
  groupmode?: 0 | 1 | 2;
  /**
   * The keys of pages must then be ids of learners, since they are turned into numbers.
   */
  isPersonal?: true;
  /**
   * Should be the title of one of the pages; otherwise the oldest page is listed as the first.
   */
  firstpagetitle: string;
  /** Names of files, each with its drawing. */
  pictures?: Readonly<Record<string, Motif>>;
  /** By the name of the group or the id of the learner, "" where all write together. */
  pages: Readonly<Record<string, readonly PagePlan[]>>;
}

/**
 * Ids follow this order: the page about the pond site gets 1, “Our pond” 2 and “Common frog” 3. A
 * plan put in between moves the ids of all pages after it, while one added at the end leaves them
 * alone.
 */
const WIKIS: readonly WikiPlan[] = [
  {
    name: 'Plans for the new pond',
    firstpagetitle: 'Where could it be?',
    pages: {
      '': [
        [
          'Where could it be?',
          MARTA,
          400,
          '<p>Behind the gym it is flat, but the lime trees drop their leaves there. Mr Reed would rather have it by the fence.</p>',
        ],
      ],
    },
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Our pond book',
    about: '<p>We write it together. Everybody may change every page: if you know it better, make it better.</p>',
    firstpagetitle: 'Our pond',
    pictures: { 'map.svg': 'pond' },
    pages: {
      '': [
        [
          'Our pond',
          MARTA,
          900,
          `<p>Forty steps around, two metres deep, and never quiet. This book tells who lives here.</p>
<p><img src="@@files@@/map.svg" alt="The pond, with reeds on the left and water lilies on the right" /></p>
<h2>In the water</h2>
<ul><li>[[Common frog]]</li><li>[[Smooth newt]]</li><li>[[Great diving beetle]]: nobody has written this page yet</li></ul>
<h2>Above it</h2>
<ul><li>[[Grey heron]]</li></ul>`,
        ],
        [
          'Common frog',
          LENA,
          120,
          `<p>You hear it before you see it, at least in March.</p>
<h2>How to tell it</h2>
<p>Brown or green, with a dark patch behind the eye. Its skin is smooth; that of a toad is not.</p>
<h2>What it eats</h2>
<p>Slugs, worms and flies. It shuts its eyes to swallow, which helps to push the food down.</p>
<h2>Who eats it</h2>
<p>The [[Grey heron]], and in a bad year nearly everybody else.</p>`,
        ],
        [
          'Smooth newt',
          CHLOE,
          30,
          `<p>As long as a finger. It spends the spring in the pond and the rest of the year under a log.</p>
<h2>Eggs</h2>
<p>Each one is folded into a leaf, so look for leaves with a kink.</p>`,
        ],
        [
          'Grey heron',
          SAMIR,
          75,
          '<p>It stands still for twenty minutes, and then there is one [[Common frog]] less.</p>',
        ],
      ],
    },
  },
  {
    section: 'Summer: the crowded pond',
    name: 'Notes from our bank',
    about: '<p>One wiki for each bank. You may read that of the others, but write only in your own.</p>',
    groupmode: 2,
    firstpagetitle: 'Our bank',
    pages: {
      'South bank': [
        [
          'Our bank',
          SAMIR,
          50,
          '<p>Mud, reeds and one heron. The best place is the flat stone, but it is taken: see [[The flat stone]].</p>',
        ],
        ['The flat stone', SAMIR, 49, '<p>By the heron, from seven to nine. After that it is yours.</p>'],
      ],
    },
  },
  {
    section: 'This month',
    name: 'My reading diary',
    about: '<p>Only you and your teacher read what you write here.</p>',
    isPersonal: true,
    firstpagetitle: 'What I am reading',
    pages: {
      [CHLOE]: [
        [
          'What I am reading',
          CHLOE,
          20,
          '<p>A winter in the lighthouse, page 112. The keeper is not telling the truth.</p>',
        ],
      ],
    },
  },
];

export function seedWikis(school: School): WikiRecords {
  const records: WikiRecords = { wikis: [], subwikis: [], wikiPages: [], wikiLocks: [] };
  WIKIS.forEach((plan) => addWiki(school, records, plan));
  return records;
}

function addWiki(school: School, records: WikiRecords, plan: WikiPlan): void {
  const { section, name, about, groupmode, isPersonal = false, firstpagetitle, pictures = {}, pages } = plan;
  // Both ways give the id, needed for the place of the files, and the instance, by which all wiki
  // records refer to the activity.
  const { id, instance } = section
    ? school.addLesson(school.findSection(section), { type: 'wiki', name, about, groupmode })
    : school.findLesson(name);
  records.wikis.push({ instance, isPersonal, firstpagetitle });
  // Pairs of placeholder and stored address, made before the pages because their text needs them.
  const addresses = Object.entries(pictures).map(
    ([filename, motif]) =>
      [
        `@@files@@/${filename}`,
        school.files.addPicture(moduleContext(id), 'mod_wiki', 'attachments', filename, drawCover(motif, '#d9e2ec')),
      ] as const,
  );
  for (const [owner, plans] of Object.entries(pages)) {
    // Counts across all wikis, since the plans share one records object: the subwiki of “South
    // bank” is the third and gets 3.
    const subwikiid = records.subwikis.length + 1;
    // The key "" and the id of a learner match no group name and give 0. So does a misspelt name,
    // and the pages would then belong to no group.
    const groupid = school.records.groups.find((group) => group.name === owner)?.id ?? 0;
    // Together with groupid this must agree with what subwikisOf lists for the wiki, or nobody can
    // open the pages.
    records.subwikis.push({ id: subwikiid, instance, groupid, userid: isPersonal ? Number(owner) : 0 });
    for (const [title, userid, hoursAgo, text] of plans) {
      // Goes through the pictures one after the other, each time on the result of the last. Text
      // without a placeholder stays as it is.
      const content = addresses.reduce((html, [place, address]) => html.replaceAll(place, address), text);
      // Ages are relative to the start of the school: 20 hours ago is now less than 72000 seconds
      // back, that is now - 72000.
      const versions = [{ content, userid, time: school.now - hoursAgo * HOUR }];
      records.wikiPages.push({ id: records.wikiPages.length + 1, subwikiid, title, versions });
    }
  }
}
