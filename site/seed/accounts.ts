/*
 * Turns a list of invented people into the account records that the site starts with. An entry
 * states what sets a person apart; seedAccounts fills in the rest, has the portrait drawn and
 * stored, and turns hours of absence into a time. Ids follow from places in the list, and the
 * course plans refer to people by these numbers, so the order here and the constants there must
 * agree.
 */
import type { UnixSeconds } from '@contract/common';
import type { UserCustomField } from '@contract/users';
import { DEMO_ACCOUNTS } from '../demo-accounts';
import { userContext } from '../files';
import type { Account } from '../records/accounts';
import type { SeedFiles } from './files';
import { type Portrait, drawPortrait } from './pictures';
import { WEATHER_CLASS } from './weather-class';

/**
 * The four picked fields are required, and anything else that an account has may be given to
 * replace a default. The added fields are not copied as they are: seedAccounts takes them out and
 * works them into pictureurl, customfields and lastaccess.
 */
type Person = Pick<Account, 'username' | 'password' | 'firstname' | 'lastname'> &
  Partial<Account> & {
    portrait?: Portrait;
    contact?: string;
    /** What the school knows besides. */
    fields?: readonly UserCustomField[];
    /** Hours since the last access. */
    away?: number;
  };

const HOUR = 60 * 60;
const BLUE = '#dbe7f3';
const SAND = '#f3e6d8';
const GREEN = '#e4efdf';

/**
 * The order decides the ids: Marta is 1, Chloe 5, Tom 6, Inês 8, and the weather class begins at
 * 9. Tom has to keep his place although he is deleted; without him Inês would become 7, while the
 * course plans still say 8.
 */
const PEOPLE: readonly Person[] = [
  {
    ...DEMO_ACCOUNTS.teacher,
    firstname: 'Marta',
    lastname: 'Lindqvist',
    contact: '+44 20 7946 0101',
    away: 3,
    interests: 'Ponds, birds, long walks',
    description:
      '<p>I teach biology and chemistry. You find me in the lab on the second floor, most days until four.</p>',
    portrait: {
      hair: 'bun',
      hairColour: '#5b3a29',
      skin: '#f1c7a5',
      shirt: '#1a5394',
      background: BLUE,
      glasses: true,
    },
  },
  {
    username: 'daniel',
    password: 'daniel-teaches',
    firstname: 'Daniel',
    lastname: 'Okafor',
    contact: '+44 20 7946 0102',
    away: 50,
    interests: 'Chess, old maps',
    description: '<p>Mathematics and history. Questions are welcome, most of all the ones that seem too simple.</p>',
    portrait: { hair: 'short', hairColour: '#1f1a17', skin: '#8d5a3b', shirt: '#c8553d', background: SAND },
  },
  {
    ...DEMO_ACCOUNTS.learner,
    firstname: 'Lena',
    lastname: 'Hoffmann',
    contact: '+44 20 7946 0103',
    away: 20,
    interests: 'Drawing, swimming',
    description: '<p>Year 9. I draw everything that holds still.</p>',
    portrait: { hair: 'long', hairColour: '#c98f4e', skin: '#f6d2b8', shirt: '#588b5b', background: GREEN },
  },
  {
    username: 'samir',
    password: 'samir-learns',
    firstname: 'Samir',
    lastname: 'Haddad',
    contact: '+44 20 7946 0104',
    away: 28,
    interests: 'Football, baking',
    description: '<p>Year 9, goalkeeper.</p>',
    portrait: { hair: 'curly', hairColour: '#2a211c', skin: '#c68f65', shirt: '#edae49', background: BLUE },
  },
  // Has no phone number yet, and no picture.
  { username: 'chloe', password: 'chloe-learns', firstname: 'Chloe', lastname: 'Martin' },
  { username: 'tom', password: 'tom-learns', firstname: 'Tom', lastname: 'Becker', deleted: true },
  {
    username: 'aiko',
    password: 'aiko-learns',
    firstname: 'Aiko',
    lastname: 'Tanaka',
    contact: '+44 20 7946 0107',
    confirmed: false,
  },
  {
    username: 'ines',
    password: 'ines-teaches',
    firstname: 'Inês',
    lastname: 'Carvalho',
    contact: '+44 20 7946 0108',
    away: 6,
    interests: 'Everything after half past three',
    description: '<p>I look after the clubs. If there is none for you yet, let us start one.</p>',
    portrait: { hair: 'curly', hairColour: '#7a3b1e', skin: '#e3b08c', shirt: '#2f6f62', background: SAND },
  },
  ...WEATHER_CLASS.map(([firstname, lastname, looks], index): Person => {
    // NFD splits an accented letter into the letter and its mark, and the pattern then drops
    // whatever is no letter: "Zoë" becomes "zoe". Two equal first names would end in the same
    // username and email address.
    const username = firstname
      .normalize('NFD')
      .replace(/\P{Letter}/gu, '')
      .toLowerCase();
    // The absence grows by seven hours with each place: 5, 12, 19. The backgrounds take turns, so
    // the fourth is BLUE again.
    return {
      username,
      password: `${username}-learns`,
      firstname,
      lastname,
      away: 5 + 7 * index,
      portrait: looks && { ...looks, background: [BLUE, SAND, GREEN][index % 3] },
    };
  }),
  {
    username: 'ravi',
    password: 'ravi-learns',
    firstname: 'Ravi',
    lastname: 'Menon',
    contact: '+44 20 7946 0120',
    away: 4,
    interests: 'Anything with a plug',
    description: '<p>Year 10. If it rattles, bring it to me.</p>',
    fields: [{ type: 'house', shortname: 'House', name: 'House', value: 'otter', description: '' }],
    portrait: { hair: 'short', hairColour: '#1d1b1e', skin: '#a8714a', shirt: '#edae49', background: GREEN },
  },
];

export function seedAccounts(files: SeedFiles, now: UnixSeconds): Account[] {
  return PEOPLE.map(({ portrait, contact = '', fields = [], away, ...person }, index) => {
    const id = index + 1;
    // The defaults come first and the person last, so that what an entry states wins: Tom is
    // deleted, Aiko is not confirmed. Marta's 3 hours give now - 10800; without hours, lastaccess
    // stays undefined. Without a contact the field is still there, with an empty value.
    return {
      id,
      pictureurl: portrait && files.addPicture(userContext(id), 'user', 'icon', 'picture.svg', drawPortrait(portrait)),
      email: `${person.username}@lindenhill.example`,
      phone1: '',
      phone2: '',
      address: '',
      city: 'Linden Hill',
      country: 'GB',
      url: '',
      interests: '',
      description: '',
      customfields: [
        { type: 'text', shortname: 'Contact', name: 'Contact Number', value: contact, description: 'employee' },
        ...fields,
      ],
      confirmed: true,
      deleted: false,
      policyaccepted: true,
      lastaccess: away && now - away * HOUR,
      ...person,
    };
  });
}
