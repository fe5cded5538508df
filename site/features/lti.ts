/*
 * Offers an external tool without needing another server. The seed adds one activity and its icon,
 * the functions list the tools and hand out the launch parameters, and the endpoint among them
 * leads back to a page of this same site. That page prints the fields that were posted to it, so a
 * launch can be followed from start to end.
 */
import { html } from 'hono/html';
import { listsActivities, logsViews } from '../activities';
import { openActivity } from '../course-access';
import { learners } from '../file-access';
import { moduleContext } from '../files';
import { id } from '../functions/define';
import { page } from '../pages/layout';
import { drawCover } from '../seed/pictures';
import type { KeepingFeature } from './feature';

/** Stands for a tool on another server: shows what it was sent. */
const TOOL = '/mod/lti/tool.php';

/**
 * The icons are kept apart from the activities and joined by instance; a tool without an entry is
 * listed with secureicon undefined.
 */
export const ltiFeature: KeepingFeature<{ toolIcons: { instance: number; address: string }[] }> = {
  functions: {
    mod_lti_get_tools_by_courses: listsActivities('lti', 'tools', ({ id }, { site }) => ({
      secureicon: site.records.toolIcons.find(({ instance }) => instance === id)?.address,
    })),
    mod_lti_get_launch_data: {
      params: { toolid: id },
      answer({ toolid }, call) {
        const { site, account } = call;
        // From here on, id is that of the opened activity and hides the imported validator of the
        // same name.
        const { id, name } = openActivity(call, 'lti', toolid);
        // The values are made into strings, numbers included, since they travel as form fields.
        // The nonce is new for each call, so two launches of the same tool differ.
        const parameters = {
          lti_message_type: 'basic-lti-launch-request',
          lti_version: 'LTI-1p0',
          resource_link_id: `${id}`,
          resource_link_title: name,
          lis_person_name_full: `${account.firstname} ${account.lastname}`,
          oauth_timestamp: `${site.now()}`,
          oauth_nonce: crypto.randomUUID(),
        };
        return {
          endpoint: site.address + TOOL,
          parameters: Object.entries(parameters).map(([name, value]) => ({ name, value })),
        };
      },
    },
    mod_lti_log_view: logsViews('lti', 'toolid'),
  },
  files: { 'mod_lti/icon': learners },
  addPages(app, site) {
    app.post(TOOL, async (context) => {
      const sent = Object.entries(await context.req.parseBody());
      // The html template escapes names and values, so markup in a field shows up as text.
      const rows = sent.map(([name, value]) => html`<li>${name}: ${value}</li>`);
      return context.html(
        page(
          site,
          'The water lab',
          html`<p>The tool was started with:</p>
            <ul>
              ${rows}
            </ul>`,
        ),
      );
    });
  },
  seed(school) {
    const about = '<p>Mix pond water with rain, salt or soap, and see who is still swimming after an hour.</p>';
    const plan = { type: 'lti', name: 'The water lab', about, tracking: 2 as const };
    // Both ids are needed: id leads to the context that holds the file, instance is what the list
    // of tools looks for.
    const { id, instance } = school.addLesson(school.findSection('Summer: the crowded pond'), plan);
    const picture = drawCover('flask', '#3d405b');
    const address = school.files.addPicture(moduleContext(id), 'mod_lti', 'icon', 'lab.svg', picture);
    return { toolIcons: [{ instance, address }] };
  },
};
