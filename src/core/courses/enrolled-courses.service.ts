import { Injectable, inject } from '@angular/core';
import { CoreCoursesProvider } from './courses.service';

/** Tells the rows of a list, which can be hundreds, in which courses the user is. */
@Injectable({ providedIn: 'root' })
export class CoreEnrolledCourses {
  private readonly courses = inject(CoreCoursesProvider);
  private reading?: Promise<ReadonlySet<number>>;

  /** Those who ask at the same time share one answer. Without an answer the course counts as one of others. */
  async has(courseId: number): Promise<boolean> {
    this.reading ??= this.read().finally(() => (this.reading = undefined));
    return (await this.reading).has(courseId);
  }

  private async read(): Promise<ReadonlySet<number>> {
    const courses = await this.courses.getUserCourses().catch(() => []);
    return new Set(courses.map(({ id }) => id));
  }
}
