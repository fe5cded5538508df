import { z } from 'zod';
import { activitiesIn, logActivityView } from '../activities';
import { learners } from '../file-access';
import { id } from '../functions/define';
import type { SiteState } from '../state';
import type { KeepingFeature } from './feature';

interface StoredUrl {
  /** Of the activity. */
  instance: number;
  externalurl: string;
}

export const urlFeature: KeepingFeature<{ urls: StoredUrl[] }> = {
  functions: {
    mod_url_get_urls_by_courses: {
      params: { courseids: z.array(id) },
      answer: ({ courseids }, call) => ({
        urls: activitiesIn(call, 'url', courseids).map(([activity]) => ({
          ...activity,
          externalurl: find(call.site, activity.id),
        })),
      }),
    },
    mod_url_log_view: {
      params: { urlid: id },
      answer: (args, call) => logActivityView(call, 'mod_url_log_view', 'url', args.urlid, args),
    },
  },
  files: { 'mod_url/intro': learners },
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
  return records.urls.find((url) => url.instance === instance)!.externalurl;
}
