/*
 * Ties chats into the course page, with an index component that loads on demand and
 * `mod_chat_start_session` as a further argument for the base class.
 */
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import type { CoreCourseModuleDisplayData } from '@core/course/module.records';

export class AddonModChatModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super(
      'AddonModChat',
      'chat',
      () => import('./index/index').then((m) => m.AddonModChatIndexComponent),
      'mod_chat_start_session',
    );
  }

  /** Nobody chats without a network. */
  override getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData {
    // The flag comes after the spread, so that it wins over what the base class has set.
    return { ...super.getData(module, courseId, sectionId), showDownloadButton: false };
  }
}
