import { badgesFeature } from '@addon/badges/badges.feature';
import { competencyFeature } from '@addon/competency/competency.feature';
import { courseCompletionFeature } from '@addon/coursecompletion/course-completion.feature';
import { chatFeature } from '@addon/mod/chat/chat.feature';
import { choiceFeature } from '@addon/mod/choice/choice.feature';
import { assignFeature } from '@addon/mod/assign/assign.feature';
import { bookFeature } from '@addon/mod/book/book.feature';
import { feedbackFeature } from '@addon/mod/feedback/feedback.feature';
import { dataFeature } from '@addon/mod/data/data.feature';
import { folderFeature } from '@addon/mod/folder/folder.feature';
import { imscpFeature } from '@addon/mod/imscp/imscp.feature';
import { labelFeature } from '@addon/mod/label/label.feature';
import { lessonFeature } from '@addon/mod/lesson/lesson.feature';
import { ltiFeature } from '@addon/mod/lti/lti.feature';
import { urlFeature } from '@addon/mod/url/url.feature';
import { filesFeature } from '@addon/files/files.feature';
import { forumFeature } from '@addon/mod/forum/forum.feature';
import { glossaryFeature } from '@addon/mod/glossary/glossary.feature';
import { pageFeature } from '@addon/mod/page/page.feature';
import { quizFeature } from '@addon/mod/quiz/quiz.feature';
import { resourceFeature } from '@addon/mod/resource/resource.feature';
import { scormFeature } from '@addon/mod/scorm/scorm.feature';
import { surveyFeature } from '@addon/mod/survey/survey.feature';
import { wikiFeature } from '@addon/mod/wiki/wiki.feature';
import { workshopFeature } from '@addon/mod/workshop/workshop.feature';
import { messagesFeature } from '@addon/messages/messages.feature';
import { messageOutputFeature } from '@addon/messageoutput/messageoutput.feature';
import { notesFeature } from '@addon/notes/notes.feature';
import { notificationsFeature } from '@addon/notifications/notifications.feature';
import { pushNotificationsFeature } from '@addon/pushnotifications/pushnotifications.feature';
import { qbehaviourFeature } from '@addon/qbehaviour/qbehaviour.feature';
import { qtypeFeature } from '@addon/qtype/qtype.feature';
import { calendarFeature } from '@addon/calendar/calendar.feature';
import { userProfileFieldFeature } from '@addon/userprofilefield/userprofilefield.feature';
import { commentsFeature } from '@core/comments/comments.feature';
import { recaptchaFeature } from '@core/components/recaptcha/recaptcha.feature';
import { splitViewFeature } from '@core/components/split-view/split-view.feature';
import { contentLinksFeature } from '@core/contentlinks/content-links.feature';
import { courseFeature } from '@core/course/course.feature';
import { coursesFeature } from '@core/courses/courses.feature';
import { emulatorFeature } from '@core/emulator/emulator.feature';
import { filepoolFeature } from '@core/filepool/filepool.feature';
import { fileUploaderFeature } from '@core/fileuploader/fileuploader.feature';
import { gradesFeature } from '@core/grades/grades.feature';
import { localNotificationsFeature } from '@core/localnotifications/local-notifications.feature';
import { loginFeature } from '@core/login/login.feature';
import { mainMenuFeature } from '@core/mainmenu/mainmenu.feature';
import type { CoreFeature } from '@core/feature';
import type { CorePagesOf } from '@core/navigation/pages';
import { packagesFeature } from '@core/packages/packages.feature';
import { questionFeature } from '@core/question/question.feature';
import { settingsFeature } from '@core/settings/settings.feature';
import { siteHomeFeature } from '@core/sitehome/sitehome.feature';
import { sharedFilesFeature } from '@core/sharedfiles/sharedfiles.feature';
import { sitePluginsFeature } from '@core/siteplugins/siteplugins.feature';
import { sitesFeature } from '@core/sites/sites.feature';
import { syncFeature } from '@core/sync/sync.feature';
import { updateFeature } from '@core/update/update.feature';
import { userFeature } from '@core/user/user.feature';
import { viewerFeature } from '@core/viewer/viewer.feature';
import { galleryFeature } from '../gallery/gallery.feature';

const features = [
  updateFeature,
  sitesFeature,
  syncFeature,
  filepoolFeature,
  loginFeature,
  contentLinksFeature,
  mainMenuFeature,
  siteHomeFeature,
  coursesFeature,
  courseFeature,
  assignFeature,
  chatFeature,
  choiceFeature,
  bookFeature,
  feedbackFeature,
  dataFeature,
  folderFeature,
  imscpFeature,
  labelFeature,
  lessonFeature,
  ltiFeature,
  urlFeature,
  forumFeature,
  glossaryFeature,
  pageFeature,
  quizFeature,
  resourceFeature,
  scormFeature,
  surveyFeature,
  wikiFeature,
  workshopFeature,
  messagesFeature,
  messageOutputFeature,
  notificationsFeature,
  pushNotificationsFeature,
  packagesFeature,
  questionFeature,
  qtypeFeature,
  qbehaviourFeature,
  gradesFeature,
  localNotificationsFeature,
  calendarFeature,
  settingsFeature,
  splitViewFeature,
  userFeature,
  badgesFeature,
  competencyFeature,
  courseCompletionFeature,
  notesFeature,
  filesFeature,
  viewerFeature,
  sitePluginsFeature,
  commentsFeature,
  emulatorFeature,
  fileUploaderFeature,
  sharedFilesFeature,
  userProfileFieldFeature,
  recaptchaFeature,
  galleryFeature,
] as const;

/** Every feature of the app. */
export const FEATURES: readonly CoreFeature[] = features;

declare module '@core/navigation/pages' {
  // The compiler knows the parameters of a page as soon as its feature stands above.
  interface CorePages extends CorePagesOf<(typeof features)[number]> {}
}
