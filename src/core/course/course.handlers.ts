import { inject } from '@angular/core';
import { CoreCourseFormatDelegate } from './format-delegate.service';
import { makeSingleActivityFormat } from './single-activity/single-activity-format.handler';

export function registerCourseHandlers(): void {
  inject(CoreCourseFormatDelegate).registerHandler(makeSingleActivityFormat());
}
