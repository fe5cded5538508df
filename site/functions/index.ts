import { accountFunctions } from './accounts';
import { commentFunctions } from './comments';
import { courseContentFunctions } from './course';
import { courseFunctions } from './courses';
import type { OpenHandlers, SiteHandlers } from './define';
import { pageFunctions } from './page';
import { openSiteFunctions, sessionFunctions } from './site';
import { userFunctions } from './users';

// Each area has a file of its own, and adds its functions here. What is missing here the site does not offer.

export const siteHandlers: SiteHandlers = {
  ...sessionFunctions,
  ...userFunctions,
  ...courseFunctions,
  ...courseContentFunctions,
  ...pageFunctions,
  ...commentFunctions,
};

export const openHandlers: OpenHandlers = {
  ...openSiteFunctions,
  ...accountFunctions,
};
