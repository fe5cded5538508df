import type { SignupProfileField } from '@contract/accounts';

const SCHOOL = { categoryid: 1, categoryname: 'You and the school' };
const YOU = { categoryid: 2, categoryname: 'More about you' };
/** The app shows a text or a menu only with this description. */
const SHOWN = 'employee';

/** What the school asks of everybody who signs up. */
export const PROFILE_FIELDS: SignupProfileField[] = [
  {
    ...SCHOOL,
    id: 1,
    shortname: 'Contact',
    name: 'Contact Number',
    datatype: 'text',
    description: SHOWN,
    required: 1,
    inputType: 'tel',
    maxlength: 20,
  },
  {
    ...SCHOOL,
    id: 2,
    shortname: 'Gender',
    name: 'Gender',
    datatype: 'menu',
    description: SHOWN,
    required: 0,
    options: ['Female', 'Male', 'Another', 'I would rather not say'],
  },
  {
    ...SCHOOL,
    id: 3,
    shortname: 'type',
    name: 'I am a',
    datatype: 'menu',
    description: SHOWN,
    required: 1,
    options: ['Learner', 'Parent', 'Teacher'],
  },
  // The app hides it; people fill it in on their profile.
  { ...SCHOOL, id: 4, shortname: 'Address', name: 'Address', datatype: 'text', description: '', required: 0 },
  {
    ...YOU,
    id: 5,
    shortname: 'birthday',
    name: 'Birthday',
    datatype: 'datetime',
    description: '',
    required: 0,
    min: Date.UTC(1930, 0) / 1000,
    max: Date.UTC(2020, 0) / 1000,
  },
  {
    ...YOU,
    id: 6,
    shortname: 'newsletter',
    name: 'Send me the school newsletter',
    datatype: 'checkbox',
    description: '',
    required: 0,
  },
  {
    ...YOU,
    id: 7,
    shortname: 'wishes',
    name: 'What would you like to learn?',
    datatype: 'textarea',
    description: '',
    required: 0,
  },
];
