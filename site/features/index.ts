// Every feature of the site. A feature is deleted with its file and its line here.

export { choiceFeature } from './choice';
export { commentsFeature } from './comments';
export { pageFeature } from './page';
export { surveyFeature } from './survey';
