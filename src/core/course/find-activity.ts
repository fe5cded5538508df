import { CoreError } from '@core/services/error';

/**
 * The one that is wanted among the activities of a course, which `readShared` of the site gives. The caller may change
 * what it gets. Fails with no text, so that dialogs show that of the caller.
 */
export function findActivity<Activity>(
  activities: readonly Activity[],
  isWanted: (activity: Activity) => boolean,
): Activity {
  const activity = activities.find(isWanted);
  if (!activity) {
    throw new CoreError('local', '', 'notfound');
  }
  return structuredClone(activity);
}
