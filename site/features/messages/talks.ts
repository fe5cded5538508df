/*
 * Holds the talks and contacts with which the site starts, as plain data that seed.ts turns into
 * message records. Times are hours before the moment of seeding, so the talks keep their age
 * whenever the site is created. Nothing here has an id; ids are given after all talks are merged
 * and sorted. Contacts are one-way: Samir lists Chloé, while Chloé lists only Lena, so a mutual
 * contact needs an entry on both sides.
 */
import { CHLOE, DANIEL, INES, LENA, MARTA, SAMIR } from '../../seed/course-plans';

/** Begun so many hours ago. The lines came two minutes apart. */
export type Chat = readonly [hoursAgo: number, lines: readonly (readonly [userid: number, text: string])[]];

/**
 * The order of the chats matters: unread counts from the end of the list as written, not from the
 * latest time. Keep the oldest chat first, or older lines would be stored as unread while newer
 * ones count as read.
 */
export interface Talk {
  /**
   * Either order gives the same messages, since the addressee is whichever of the two did not
   * write the line. Both writers must be named here: a line by a third person would be addressed
   * to the first of the pair.
   */
  between: readonly [number, number];
  /** How many of the last lines their addressee has not seen yet. */
  unread?: number;
  /**
   * A chat needs enough hours for its lines, or the last ones would lie in the future. Three lines
   * begun 3 hours ago end 176 minutes ago, which is fine; 31 lines begun 1 hour ago would end
   * exactly now.
   */
  chats: readonly Chat[];
}

/**
 * Tom's id is written out here, while the others come from the course plans. His talk is the
 * oldest, begun 2100 hours or 87.5 days ago, and he has no entry among the contacts.
 */
const TOM = 6;

/**
 * Who has unread messages follows from who wrote the last lines. Samir wrote the last two to Lena,
 * so both wait for her; had she written one of them, each would have one waiting. Lena also has
 * one from Marta, and Marta has one from Ines. Talks without unread are read to the end.
 */
export const TALKS: readonly Talk[] = [
  {
    between: [LENA, SAMIR],
    unread: 2,
    chats: [
      [
        1300,
        [
          [SAMIR, 'Is this the Lena with the newt?'],
          [LENA, 'It is. Is this the Samir who said it was a salamander?'],
          [SAMIR, 'I said it could be one.'],
          [LENA, 'Marta says smooth newt. So there.'],
          [SAMIR, 'Fine. Do you want to share the microscope on Thursday?'],
          [LENA, 'Only if I may draw what we see.'],
          [SAMIR, 'I look, you draw. Deal.'],
        ],
      ],
      [
        960,
        [
          [LENA, 'Did you write down the temperature of the water?'],
          [SAMIR, '11 degrees at the footbridge, 13 by the reeds.'],
          [LENA, 'Thank you! I had 31, which cannot be right.'],
          [SAMIR, 'Poor frogs.'],
          [LENA, 'Ha.'],
        ],
      ],
      [
        700,
        [
          [SAMIR, 'Triangles. Help.'],
          [LENA, 'Which one?'],
          [SAMIR, 'Number 4, with the ladder.'],
          [LENA, 'The ladder is the longest side. Square it, take the wall away from it, and then the root.'],
          [SAMIR, 'Take the wall away, and the ladder falls down.'],
          [LENA, 'The SQUARE of the wall.'],
          [SAMIR, '2.4 metres?'],
          [LENA, 'Yes!'],
          [SAMIR, 'I owe you a cinnamon roll.'],
        ],
      ],
      [
        410,
        [
          [SAMIR, 'Baking tonight. Your roll is coming.'],
          [LENA, 'With icing?'],
          [SAMIR, 'What do you take me for.'],
          [LENA, 'A goalkeeper.'],
        ],
      ],
      [
        168,
        [
          [LENA, 'Are you coming to the night walk?'],
          [SAMIR, 'If it is not on a match day. When is it?'],
          [LENA, 'We are still voting. It is in the biology course.'],
          [SAMIR, 'Voted. Friday.'],
          [LENA, 'Me too :)'],
        ],
      ],
      [
        52,
        [
          [SAMIR, 'Look what I found for our poster: https://lindenhill.example/library/pond-life'],
          [LENA, 'The dragonfly on page 3! I will draw that one.'],
          [SAMIR, 'Then I do the text.\nHow long may it be?'],
          [LENA, 'Half a page. Short sentences.'],
          [SAMIR, 'I only know short ones.'],
          [LENA, 'True.'],
        ],
      ],
      [
        3,
        [
          [LENA, 'How far is the text?'],
          [SAMIR, 'Nearly there. One paragraph about the larvae is missing.'],
          [SAMIR, 'Can you bring the big pencils tomorrow?'],
        ],
      ],
    ],
  },
  {
    between: [LENA, MARTA],
    unread: 1,
    chats: [
      [
        500,
        [
          [LENA, 'Good morning! May I hand in my food web on paper? I drew it with ink.'],
          [MARTA, 'Good morning, Lena. Yes, and please add a photo of it in the course, so that it is not lost.'],
          [LENA, 'I will. Thank you!'],
        ],
      ],
      [
        27,
        [
          [MARTA, 'Your drawing of the heron hangs in the lab now. Everybody asks who made it.'],
          [LENA, 'Oh! Thank you for telling me.'],
          [MARTA, 'We leave for the pond at a quarter past ten. Could you take the box with the labels along?'],
        ],
      ],
    ],
  },
  {
    between: [LENA, CHLOE],
    chats: [
      [
        75,
        [
          [CHLOE, 'Which chapter do we read for Wednesday?'],
          [LENA, 'Three and four. Four is short.'],
          [CHLOE, 'Is the dog all right in the end?'],
          [LENA, 'I will not tell you.'],
          [CHLOE, 'LENA.'],
          [LENA, 'The dog is all right.'],
        ],
      ],
    ],
  },
  {
    between: [LENA, DANIEL],
    chats: [
      [
        340,
        [
          [DANIEL, 'Lena, you left your compass in room 12. It is on my desk.'],
          [LENA, 'I looked for it everywhere! I will fetch it in the break.'],
        ],
      ],
    ],
  },
  {
    between: [LENA, TOM],
    chats: [
      [
        2100,
        [
          [TOM, 'Last day today. Thank you for the drawing!'],
          [LENA, 'We will miss you. Write to us from the new school!'],
        ],
      ],
    ],
  },
  {
    between: [SAMIR, CHLOE],
    chats: [
      [
        30,
        [
          [CHLOE, 'Is there still a place in the pottery club?'],
          [SAMIR, 'We two are the club.'],
        ],
      ],
    ],
  },
  {
    between: [MARTA, INES],
    unread: 1,
    chats: [
      [
        8,
        [
          [MARTA, 'Do you need the lab on Thursday afternoon?'],
          [INES, 'No, the garden club is outside, whatever the weather.'],
        ],
      ],
    ],
  },
];

/** Who has whom among their contacts. */
export const CONTACTS: Readonly<Record<number, readonly number[]>> = {
  [LENA]: [SAMIR, CHLOE],
  [SAMIR]: [LENA, CHLOE],
  [CHLOE]: [LENA],
  [MARTA]: [DANIEL, INES],
};
