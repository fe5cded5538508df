import { inject } from '@angular/core';
import type { CoreComponentLoader } from '@core/components/dynamic-component/component-loader';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseModuleDelegate } from '@core/course/module-delegate.service';
import { CoreCourseModuleHandlerBase } from '@core/course/module-handler-base';
import type { CoreCourseModuleDisplayData } from '@core/course/module.records';

export class AddonModChatModuleHandler extends CoreCourseModuleHandlerBase {
  constructor() {
    super('AddonModChat', 'chat');
  }

  /** Nobody chats without a network. */
  override getData(module: CoreCourseModuleRecord, courseId: number, sectionId: number): CoreCourseModuleDisplayData {
    return { ...super.getData(module, courseId, sectionId), showDownloadButton: false };
  }

  getMainComponent(): CoreComponentLoader {
    return () => import('./index/index').then((m) => m.AddonModChatIndexComponent);
  }
}

export function registerChatModule(): void {
  inject(CoreCourseModuleDelegate).registerHandler(new AddonModChatModuleHandler());
}
