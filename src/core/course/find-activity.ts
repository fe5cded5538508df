import { CoreError } from '@core/services/error';

/**
 * The activity of the module among those of its course, which `readShared` of the site gives. The caller may change what
 * it gets. Fails with no text, so that dialogs show that of the caller.
 */
export function findActivity<Activity extends { readonly coursemodule: number }>(
  activities: readonly Activity[],
  moduleId: number,
): Activity {
  const activity = activities.find(({ coursemodule }) => coursemodule === moduleId);
  if (!activity) {
    throw new CoreError('local', '', 'notfound');
  }
  return structuredClone(activity);
}
