import { inject } from '@angular/core';
import { CoreCourseFormatDelegate } from '@core/course/format-delegate.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import type { CoreSitePluginRegister } from '../siteplugins.records';

export const registerCourseFormatHandler: CoreSitePluginRegister = (entry, registrar) => {
  const { plugin, handlerSchema } = entry;
  const logger = inject(CoreLoggerProvider).getInstance('CoreSitePluginsRegistrar');
  logger.debug('Register site plugin in course format delegate:', plugin, handlerSchema);
  const format = plugin.component.replace('format_', '');
  registrar.join(inject(CoreCourseFormatDelegate), {
    name: registrar.nameOf(entry),
    format,
    isEnabled: () => true,
    courseFormatComponent: handlerSchema.method
      ? () => import('./course-format').then((m) => m.CoreSitePluginsCourseFormatComponent)
      : undefined,
    // The plug-in draws the sections, and decides which of them.
    displaySectionSelector: () => false,
  });
  return format;
};
