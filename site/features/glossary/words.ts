/*
 * Holds the words of four glossaries as plain data and expands the short pond list into full
 * entries. The seeding walks GLOSSARIES from top to bottom, makes one activity of each plan and
 * numbers the entries as they come, so the order here decides the ids and which links between
 * entries can be resolved. Ages are days counted back from the school's clock, so the content
 * keeps its age whatever the clock says.
 */
import { CHLOE, DANIEL, LENA, MARTA, SAMIR } from '../../seed/course-plans';
import type { Motif } from '../../seed/pictures';
import type { StoredGlossary } from './records';

/**
 * One entry to be seeded. What is left out gets a default there: no categories, no files, aliases
 * as an empty string, and a last change on the day of writing.
 */
export interface Word {
  concept: string;
  /**
   * Id of the user who wrote it; it becomes the userid of the entry.
   */
  by: number;
  /**
   * Whole days, taken off the school's present time in seconds: 9 gives now minus 777600.
   */
  daysAgo: number;
  /** Markup. "@@picture@@" stands for the address of the drawing, "@@Frog@@" for that of an entry before this one. */
  text: string;
  /**
   * Names, not ids. A category exists only because some word of the glossary names it, so taking a
   * name from its last word removes the category too.
   */
  categories?: readonly string[];
  /** One a line. */
  aliases?: string;
  /** Days ago. */
  changed?: number;
  picture?: Motif;
  /** Names of files, each with its text. */
  files?: Readonly<Record<string, string>>;
  /**
   * Makes the entry start with approved 0, so that its page offers teachers the link to approve
   * it. It works on its own: the seeding does not look at needsApproval when it reads this.
   */
  isWaiting?: true;
}

/**
 * What a plan leaves out falls back to the SETTINGS of the seeding: browsing by letter only,
 * usedynalink off, open to learners, no approval. The instance is not part of a plan, because it
 * is known only once the activity has been added.
 */
export interface GlossaryPlan extends Partial<Omit<StoredGlossary, 'instance' | 'displayformat'>> {
  /** Name of the section. */
  section: string;
  name: string;
  about: string;
  /**
   * Required, since the seeding has no default for it.
   */
  displayformat: string;
  /**
   * Seeded in this order, so a word that links to another has to come after it. Zooplankton
   * becomes entry 60 and can point to Water flea, which is entry 56.
   */
  words: readonly Word[];
}

/**
 * Each distinct name becomes a category, so a misspelt literal in a row would quietly add one
 * more. A misspelt constant does not compile.
 */
const [ANIMALS, PLANTS, WATER, TOOLS] = ['Animals', 'Plants', 'Water', 'Tools'];

/**
 * Read by position. A row with aliases but no categories needs undefined in the third place, as
 * "Food chain" has. The text is bare, because the paragraph around it is added where GLOSSARIES
 * maps the rows.
 */
type ShortWord = readonly [concept: string, text: string, categories?: readonly string[], aliases?: string];

/** What the class has written, one word every other day, in turns. */
const POND_WORDS: readonly ShortWord[] = [
  ['Algae', 'Green things without roots or leaves. Too many of them turn the pond into soup.', [PLANTS], 'Pond scum'],
  ['Amphibian', 'Lives two lives: first in water, then on land. Frogs, toads and newts do it.', [ANIMALS]],
  ['Backswimmer', 'A bug that rows on its back. It bites, so leave it in the jar.', [ANIMALS], 'Water boatman'],
  ['Bank', 'Where the pond ends and the boots begin.'],
  ['Bog', 'Ground that is more water than ground. Do not jump on it.', [WATER]],
  ['Bulrush', 'The tall one with the brown sausage on top.', [PLANTS], 'Reedmace\nCattail'],
  ['Caddisfly larva', 'Builds a tube of sand and sticks, and wears it like a coat.', [ANIMALS]],
  ['Carnivore', 'Eats animals only. Our heron, for example.', [ANIMALS]],
  ['Catkin', 'A flower that looks like a tail. It has no petals, because the wind does not care.', [PLANTS]],
  ['Compass', 'Tells north. Keep it away from the bucket with the iron handle.', [TOOLS]],
  ['Current', 'Water that is going somewhere. Our pond has one only after rain.', [WATER]],
  ['Damselfly', 'Like a dragonfly, but thin, and it folds its wings when it sits.', [ANIMALS]],
  ['Decomposer', 'Turns dead leaves into food for others. Fungi and worms are good at it.', [ANIMALS, PLANTS]],
  ['Dragonfly', 'Four wings, two huge eyes. It has looked like this for 300 million years.', [ANIMALS]],
  ['Duckweed', 'The smallest flowering plant there is. Ducks like it.', [PLANTS], 'Water lentil'],
  ['Ecosystem', 'Everybody who lives in a place, and the place itself.'],
  ['Evaporation', 'Where the pond goes in July.', [WATER]],
  ['Food chain', 'Who eats whom, in a line. In truth it is never a line.', undefined, 'Food web'],
  ['Frogspawn', 'Eggs in a clump, like a handful of glass beads.', [ANIMALS], 'Frog eggs'],
  ['Fungus', 'Neither plant nor animal. It eats the leaf that fed a hundred.'],
  ['Gills', 'With them tadpoles and fish breathe under water.', [ANIMALS]],
  ['Great diving beetle', 'Carries its air under its wings. Hunts tadpoles.', [ANIMALS]],
  ['Habitat', 'The place that suits somebody. Mine is the flat stone beside the willow.'],
  ['Herbivore', 'Eats plants only. Most snails do.', [ANIMALS]],
  ['Heron', 'Stands still for twenty minutes. Then it has a fish.', [ANIMALS], 'Grey heron'],
  ['Hibernation', 'Sleeping through the winter. Frogs do it in the mud.', [ANIMALS]],
  ['Invertebrate', 'Has no backbone. Nine of ten animals in our jars.', [ANIMALS]],
  ['Larva', 'A child that looks nothing like its parents.', [ANIMALS], 'Grub'],
  ['Leech', 'Has a mouth at one end and a foot at the other. Ours only eat snails.', [ANIMALS]],
  ['Magnifying glass', 'Hold it near your eye, and bring the animal near the glass.', [TOOLS], 'Hand lens\nLoupe'],
  ['Mayfly', 'Spends two years in the water and one day in the air.', [ANIMALS]],
  ['Metamorphosis', 'The change from a tadpole to a frog. It takes about twelve weeks.', [ANIMALS]],
  ['Moorhen', 'Black, with a red and yellow beak. Walks as if the ground were hot.', [ANIMALS]],
  ['Moss', 'Soft and green, on the shady side of everything.', [PLANTS]],
  ['Mud', 'What is left of leaves, sand and time. Home of many.', [WATER]],
  ['Net', 'Move it slowly, in the shape of an eight. Rinse it afterwards.', [TOOLS], 'Dip net'],
  ['Newt', 'Looks like a wet lizard. Folds each egg into a leaf.', [ANIMALS], 'Smooth newt'],
  ['Nymph', 'A young dragonfly. It lives under water and has a mouth that shoots out.', [ANIMALS]],
  ['Omnivore', 'Eats everything. Ducks, and Samir.', [ANIMALS]],
  ['Oxygen', 'What everybody breathes. Cold water holds more of it.', [WATER]],
  ['pH value', 'Says how sour water is. 7 is neither; our pond has 7.4.', [WATER]],
  ['Photosynthesis', 'Plants make sugar from light, water and air, and give back oxygen.', [PLANTS]],
  ['Plankton', 'All that drifts, because it is too small to swim against anything.', [ANIMALS, PLANTS]],
  ['Pond skater', 'Walks on the water without getting wet.', [ANIMALS], 'Water strider'],
  ['Predator', 'Hunts. Is sometimes hunted.', [ANIMALS]],
  ['Ramshorn snail', 'Its shell is a flat coil, like a rolled-up belt.', [ANIMALS]],
  ['Reed', 'A grass, taller than our teacher. Rustles.', [PLANTS]],
  ['Sediment', 'What sinks to the bottom of the jar overnight.', [WATER]],
  ['Spawn', 'Eggs that are laid in water.', [ANIMALS]],
  ['Surface tension', 'The skin of the water. It carries pond skaters, but no pencils.', [WATER]],
  ['Tadpole', 'A frog that is not finished.', [ANIMALS], 'Polliwog'],
  ['Thermometer', 'Read it while it is still in the water.', [TOOLS]],
  ['Toad', 'Has warts, and walks instead of jumping.', [ANIMALS]],
  ['Turbidity', 'How cloudy the water is. We measure it with a white plate on a string.', [WATER], 'Cloudiness'],
  ['Vertebrate', 'Has a backbone. Fish, frogs, herons and all of us.', [ANIMALS]],
  ['Water flea', 'Is no flea. Jumps all the same, and you can see its heart beat.', [ANIMALS], 'Daphnia'],
  ['Willow', 'The old tree at the bank. 3.40 metres around.', [PLANTS]],
];

/**
 * The pond words pick from here with (index * 7) % 4, which runs 0, 3, 2, 1 and starts again:
 * Algae is by LENA, Amphibian by MARTA, Backswimmer by CHLOE, Bank by SAMIR. The 4 is the length
 * of this list written out, so a fifth author gets no turn until that number changes too.
 */
const AUTHORS = [LENA, SAMIR, CHLOE, MARTA];

/**
 * The age of a pond word is 6 + ((index * 23) % 59) * 2 days, which scatters the dates over the
 * alphabet: the first four words are 6, 52, 98 and 26 days old. Since 59 is prime and there are 57
 * words, no two share a day, and every age is an even number from 6 to 122. From the 60th word on,
 * ages would repeat. The three pond words written out in full need a picture, files, a later
 * change or a link, for which a ShortWord has no place.
 */
export const GLOSSARIES: readonly GlossaryPlan[] = [
  {
    section: 'Summer: the crowded pond',
    name: 'Words of the pond',
    about:
      '<p>A word that somebody did not know belongs in here. Explain it so that your little brother understands.</p>',
    displayformat: 'fullwithauthor',
    browsemodes: ['letter', 'cat', 'date', 'author'],
    usedynalink: true,
    words: [
      ...POND_WORDS.map(([concept, text, categories, aliases], index) => ({
        concept,
        by: AUTHORS[(index * 7) % 4],
        daysAgo: 6 + ((index * 23) % 59) * 2,
        text: `<p>${text}</p>`,
        categories,
        aliases,
      })),
      {
        concept: 'Water lily',
        by: CHLOE,
        daysAgo: 4,
        categories: [PLANTS],
        aliases: 'Lily pad',
        picture: 'pond',
        text: '<p>Its leaves float, and its roots hold on to the ground. Under each leaf somebody lives.</p><p><img src="@@picture@@" alt="Two leaves and a pink flower on the water" /></p>',
      },
      {
        concept: 'Water sample',
        by: MARTA,
        daysAgo: 70,
        changed: 2,
        categories: [WATER, TOOLS],
        text: '<p>A jar of pond that tells you about all the rest. <strong>Always</strong> with a label.</p>',
        files: {
          'labels-to-print.txt': 'Date:\nTime:\nPlace:\nName:\n',
          'what-we-measure.txt': 'Temperature, pH value, turbidity.\n',
        },
      },
      {
        concept: 'Zooplankton',
        by: SAMIR,
        daysAgo: 3,
        categories: [ANIMALS],
        text: '<p>The part of the plankton that eats the other part. <a href="@@Water flea@@">Water fleas</a> belong to it.</p>',
      },
    ],
  },
  {
    section: 'This month',
    name: 'Words we had to look up',
    about: '<p>Write down the sentence in which you found it, too. New words show as soon as Marta has read them.</p>',
    displayformat: 'encyclopedia',
    browsemodes: ['letter', 'date', 'author'],
    needsApproval: true,
    words: [
      {
        concept: 'Foghorn',
        by: LENA,
        daysAgo: 9,
        text: '<p>“The <em>foghorn</em> answered itself.” A horn for ships that cannot see the light.</p>',
      },
      {
        concept: 'Isthmus',
        by: CHLOE,
        daysAgo: 16,
        text: '<p>“They met on the <em>isthmus</em>.” A narrow piece of land with water on both sides.</p>',
      },
      {
        concept: 'Brackish',
        by: LENA,
        daysAgo: 1,
        isWaiting: true,
        text: '<p>“The well had turned <em>brackish</em>.” A bit salty, but less than the sea.</p>',
      },
    ],
  },
  {
    section: 'This month',
    name: 'Who is who in our books',
    about: '<p>For everybody who missed a chapter. No endings, please!</p>',
    displayformat: 'fullwithoutauthor',
    browsemodes: ['date'],
    words: [
      {
        concept: 'Captain Ilse',
        by: CHLOE,
        daysAgo: 12,
        text: '<p>Owns a boat, and a map that is wrong on purpose.</p>',
      },
      { concept: 'The keeper', by: LENA, daysAgo: 45, text: '<p>Has not spoken since October.</p>' },
    ],
  },
  {
    section: 'Twelve knots',
    name: 'Names of lines and angles',
    about: '<p>All that you need for the tower.</p>',
    displayformat: 'dictionary',
    browsemodes: [],
    isClosed: true,
    words: [
      { concept: 'Hypotenuse', by: DANIEL, daysAgo: 30, text: '<p>The longest side. It faces the right angle.</p>' },
      { concept: 'Right angle', by: DANIEL, daysAgo: 31, text: '<p>90 degrees, the corner of a page.</p>' },
    ],
  },
];
