import { Injectable, inject } from '@angular/core';
import type { SiteFile } from '@contract/common';
import type { CoreCourseModuleRecord } from '@core/course/course.records';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreSitesProvider } from '@core/sites/sites.service';

type FilesOfModules = ReadonlyMap<number, readonly SiteFile[]>;

/** The files of activities for their rows, which show more than a name: course pages read courses without files. */
@Injectable({ providedIn: 'root' })
export class CoreCourseRowFiles {
  private readonly course = inject(CoreCourseProvider);
  private readonly sites = inject(CoreSitesProvider);
  private readonly readings = new Map<string, Promise<FilesOfModules>>();

  /** All rows of a course that ask at the same time share one reading. */
  async find({ id, contents }: CoreCourseModuleRecord, courseId: number): Promise<readonly SiteFile[]> {
    if (contents) {
      return contents;
    }
    const key = `${this.sites.getCurrentSiteId()} ${courseId}`;
    const reading = this.readings.get(key) ?? this.read(courseId).finally(() => this.readings.delete(key));
    this.readings.set(key, reading);
    return (await reading).get(id) ?? [];
  }

  private async read(courseId: number): Promise<FilesOfModules> {
    const modules = this.course.getSectionsModules(await this.course.getSections(courseId));
    return new Map(modules.map((module) => [module.id, module.contents ?? []]));
  }
}
