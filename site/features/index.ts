// Every feature of the site. A feature is deleted with its file and its line here.

export { assignFeature } from './assign';
export { badgesFeature } from './badges';
export { bookFeature } from './book';
export { calendarFeature } from './calendar';
export { chatFeature } from './chat';
export { choiceFeature } from './choice';
export { commentsFeature } from './comments';
export { competenciesFeature } from './competencies';
export { courseCompletionFeature } from './course-completion';
export { feedbackFeature } from './feedback';
export { dataFeature } from './data';
export { folderFeature } from './folder';
export { forumFeature } from './forum';
export { glossaryFeature } from './glossary';
export { imscpFeature } from './imscp';
export { lessonFeature } from './lesson';
export { ltiFeature } from './lti';
export { messagesFeature } from './messages';
export { notesFeature } from './notes';
export { overviewFeature } from './overview';
export { pageFeature } from './page';
export { privateFilesFeature } from './private-files';
export { quizFeature } from './quiz/quiz';
export { resourceFeature } from './resource';
export { scormFeature } from './scorm';
export { surveyFeature } from './survey';
export { urlFeature } from './url';
export { wikiFeature } from './wiki';
export { workshopFeature } from './workshop';
// The last one: its activities come after those of the school itself.
export { pluginsFeature } from './plugins';
