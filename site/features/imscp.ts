/*
 * Offers one content package, the rope with twelve knots: its table of contents, the logging of
 * views and the access to its files. The seed stores the items under the instance of the new
 * activity, and the listing finds them again by that instance.
 */
import type { ContentPackage } from '@contract/content-package';
import { listsActivities, logsViews } from '../activities';
import { learners } from '../file-access';
import { ROPE_PACKAGE } from '../seed/websites';
import type { KeepingFeature } from './feature';

type Items = ContentPackage['items'];

/**
 * A flat list in reading order, where level gives the depth: the two corner pages at level 1
 * belong to "Outside" above them, which has no href of its own.
 */
const ROPE_ITEMS: Items = [
  { title: 'A rope with twelve knots', href: 'start.html', level: 0 },
  { title: 'Outside', level: 0 },
  { title: 'Make a corner', href: 'corner/make.html', level: 1 },
  { title: 'Check the corner', href: 'corner/check.html', level: 1 },
  { title: 'Why it works', href: 'why.html', level: 0 },
];

export const imscpFeature: KeepingFeature<{ packages: { instance: number; items: Items }[] }> = {
  functions: {
    mod_imscp_get_packages_by_courses: listsActivities('imscp', 'packages', ({ id }, { site }) => ({
      items: site.records.packages.find(({ instance }) => instance === id)!.items,
    })),
    mod_imscp_log_view: logsViews('imscp', 'packageid'),
  },
  files: { 'mod_imscp/content': learners },
  // The listing expects a record for each imscp activity, so one added here needs its entry in
  // packages too.
  seed(school) {
    const plan = {
      type: 'imscp',
      name: 'The rope with twelve knots',
      about: '<p>How people made right angles before anybody had a set square.</p>',
      contents: ROPE_PACKAGE,
    };
    const { instance } = school.addLesson(school.findSection('Twelve knots'), plan);
    return { packages: [{ instance, items: ROPE_ITEMS }] };
  },
};
