import type { TopicPlan } from './plan';

/** The front page: what stands beside it comes first, its main part last. */
export const HOME: readonly TopicPlan[] = [
  {
    name: 'Around the school',
    lessons: [
      { type: 'forum', name: 'School news', about: '<p>What everybody should know, from the office.</p>' },
      {
        type: 'page',
        name: 'When is what open?',
        about: '<p>Library, lab, kitchen, and the gate.</p>',
        text: `<table><thead><tr><th>Place</th><th>Open</th></tr></thead><tbody>
          <tr><td>Library</td><td>8:00 to 17:30, on Fridays to 14:00</td></tr>
          <tr><td>Lab</td><td>with a teacher, or on Tuesdays from 15:00</td></tr>
          <tr><td>Kitchen</td><td>11:45 to 13:30</td></tr>
          <tr><td>Gate</td><td>7:30 to 18:00</td></tr></tbody></table>
          <p>Outside these hours, ring at the office. Somebody is nearly always there.</p>`,
      },
    ],
  },
  {
    name: 'Welcome',
    about: `<p>A small school on a hill, with a pond, a tower and a library that is never quite quiet. Your courses are
      here, and so are those that you might like to try.</p>`,
    lessons: [],
  },
];
