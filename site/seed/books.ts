/*
 * Holds the text of the books, chapter by chapter, apart from the course plans that place them.
 * The link between the two is the name of the activity: "Who eats whom" and "A day in a castle"
 * are also the names of lessons of type book in the course plans. Whoever renames a book has to do
 * it in both places, as no type checks that they agree.
 */
import type { Motif } from './pictures';

/**
 * Chapters have no number or id of their own; their place in the array is the only order they
 * have.
 */
export interface ChapterPlan {
  title: string;
  /**
   * Set for a chapter below the top level, and absent for all others; the type allows no deeper
   * level. "How to count water fleas" has it and follows "The grazers". That is why the book can
   * promise five chapters while its list has six entries.
   */
  level?: 1;
  /** Markup; it may show "pictures/chapter.svg". */
  text: string;
  /**
   * Motif of the drawing that the text shows as "pictures/chapter.svg". The two belong together:
   * the chapters here that have a picture also have the image in their text, and the others have
   * neither.
   */
  picture?: Motif;
}

/** By the name of the activity. */
export const BOOKS: Readonly<Record<string, readonly ChapterPlan[]>> = {
  'Who eats whom': [
    {
      title: 'The green soup',
      picture: 'pond',
      text: `<p><img src="pictures/chapter.svg" alt="The pond in summer, with reeds and water lilies" /></p>
        <p>Scoop up a glass of pond water in July and hold it against the sky. It is not dirty. It is alive: thousands of
        algae, each smaller than the point of a pin, drifting where the light is.</p>
        <p>Algae eat nobody. They take light, air and what the rain washes in, and make sugar of it. Everything else in
        this book lives on that sugar, sooner or later.</p>`,
    },
    {
      title: 'The grazers',
      text: `<p>Water fleas are not fleas, and they do not bite. They row through the green soup with two long feelers and
        comb it as they go. One water flea cleans a thimble of water in a day. A pond has a few million of them.</p>
        <p>Snails prefer their greens from the wall. Look at a stone that has lain in the sun: the winding path on it is
        where a snail had lunch.</p>`,
    },
    {
      title: 'How to count water fleas',
      level: 1,
      text: `<ol><li>Fill a white bowl with pond water.</li><li>Wait until it is still.</li><li>Count what jumps in a
        square as large as your thumb.</li><li>Multiply. Be generous.</li></ol>`,
    },
    {
      title: 'The small hunters',
      text: `<p>The larva of a dragonfly spends two years under water and is never in a hurry. It waits. Then its lower
        lip shoots out, faster than you can blink, and a tadpole is gone.</p>
        <p>Newts, backswimmers and the great diving beetle hunt here too. At night they also hunt each other.</p>`,
    },
    {
      title: 'The heron',
      text: `<p>It stands on one leg and looks like a post. Frogs think so, too.</p>
        <p>Nobody in our pond eats the heron. That is why there is only one of it: each step up the food chain leaves room
        for fewer.</p>`,
    },
    {
      title: 'Back to the bottom',
      text: `<p>In the end everybody is eaten by the smallest. Leaves, snails and one day the heron sink into the mud,
        where bacteria and worms take them apart. What is left over feeds the algae.</p>
        <p>Now turn back to <em>The green soup</em>. It is the next chapter.</p>`,
    },
  ],
  'A day in a castle': [
    {
      title: 'The first bell',
      picture: 'castle',
      text: `<p><img src="pictures/chapter.svg" alt="A castle with two towers on a hill" /></p>
        <p>It rings before the sun is up. The baker has been awake for hours.</p>`,
    },
    { title: 'Noon', text: '<p>The largest meal of the day is eaten at eleven, with the fingers and a knife.</p>' },
    { title: 'The last candle', text: '<p>Candles are dear. When it goes out, the day is over for everybody.</p>' },
  ],
};
