/*
 * Gathers the handlers into two tables, one for calls with a token and one for calls without.
 * Features are spread last, so a feature's function replaces a core one of the same name. New
 * features join through the exports of their index.
 */
import * as features from '../features';
import { accountFunctions } from './accounts';
import { courseContentFunctions } from './course';
import { courseFunctions } from './courses';
import type { OpenHandlers, SiteHandlers } from './define';
import { gradeFunctions } from './grades';
import { notificationFunctions } from './notifications';
import { openSiteFunctions, sessionFunctions } from './site';
import { userFunctions } from './users';

// What is missing here the site does not offer.

export const siteHandlers: SiteHandlers = {
  ...sessionFunctions,
  ...userFunctions,
  ...courseFunctions,
  ...courseContentFunctions,
  ...gradeFunctions,
  ...notificationFunctions,
  ...Object.assign({}, ...Object.values(features).map(({ functions }) => functions)),
};

export const openHandlers: OpenHandlers = {
  ...openSiteFunctions,
  ...accountFunctions,
};
