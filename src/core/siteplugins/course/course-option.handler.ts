import { inject } from '@angular/core';
import { CoreCourseOptionsDelegate } from '@core/course/options-delegate.service';
import { registerListEntry } from '../list-entry';
import type { CoreSitePluginRegister } from '../siteplugins.records';

const PRIORITY = 50;

export const registerCourseOptionHandler: CoreSitePluginRegister = (entry, registrar) =>
  registerListEntry(entry, registrar, 'course option', inject(CoreCourseOptionsDelegate), ({ name, ...shown }) => ({
    name,
    priority: PRIORITY,
    isEnabled: () => true,
    isEnabledForCourse: () => true,
    getDisplayData: ({ id: courseId }) => ({
      title: shown.title,
      class: shown.class,
      component: () => import('./course-option').then((m) => m.CoreSitePluginsCourseOptionComponent),
      componentData: { handler: entry, courseId },
    }),
  }));
