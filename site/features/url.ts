/*
 * Keeps the web address that belongs to a url activity and gives it out both in the list of
 * activities and as the single entry of its contents. Both ways look it up by the instance of the
 * activity.
 */
import { listsActivities, logsViews } from '../activities';
import type { SiteState } from '../state';
import type { KeepingFeature } from './feature';

interface StoredUrl {
  /** Of the activity. */
  instance: number;
  externalurl: string;
}

export const urlFeature: KeepingFeature<{ urls: StoredUrl[] }> = {
  functions: {
    mod_url_get_urls_by_courses: listsActivities('url', 'urls', ({ id }, { site }) => ({
      externalurl: find(site, id),
    })),
    mod_url_log_view: logsViews('url', 'urlid'),
  },
  contents: {
    url: (site, { instance, name, timemodified }) => [
      {
        filename: name,
        filepath: '/',
        fileurl: find(site, instance),
        filesize: 0,
        timemodified,
        mimetype: 'text/html',
      },
    ],
  },
  seed: (school) => ({
    urls: [
      { instance: school.findLesson('The county’s frog count').instance, externalurl: 'https://frogs.example/count' },
    ],
  }),
};

function find({ records }: SiteState, instance: number): string {
  // Throws when the instance has no record, so a url activity added to the seed needs its entry in
  // urls too.
  return records.urls.find((url) => url.instance === instance)!.externalurl;
}
