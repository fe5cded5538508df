import { Injectable, inject } from '@angular/core';
import type { ModuleGradeItem } from '@contract/grades';
import { CoreGradesProvider } from './grades.service';

/** One choice of a grade menu. */
export interface CoreGradesMenuEntry {
  label: string;
  value: number;
}

/** Grades in the form in which screens and forms need them. */
@Injectable({ providedIn: 'root' })
export class CoreGradesHelperProvider {
  private readonly grades = inject(CoreGradesProvider);

  /**
   * What the user got in one activity: the grade itself has the `itemNumber` 0, every outcome its own. `grade` is missing
   * while there is none; on a scale it is the value of the choice. The answer is there without a network once it was read.
   * Whoever changes a grade calls `invalidateUserGrades` of `CoreGradesProvider`.
   *
   * @param moduleId id of the course module
   * @param _groupId grades are those of a user, whatever the group
   */
  getGradeModuleItems(
    courseId: number,
    moduleId: number,
    userId: number,
    _groupId?: number,
    siteId?: string,
  ): Promise<ModuleGradeItem[]> {
    return this.grades.getModuleItems(courseId, moduleId, userId, siteId);
  }

  /**
   * The choices of a grade, after the one that stands for none: points from the highest down, or the labels of the scale,
   * which count from 1.
   *
   * @param gradingType the highest number of points; below 0 the grade is one of a scale
   * @param scale its labels, joined by ","
   */
  async makeGradesMenu(
    gradingType: number | string,
    _moduleId: number,
    defaultLabel: string,
    defaultValue: number,
    scale?: string | null,
  ): Promise<CoreGradesMenuEntry[]> {
    const highest = Math.trunc(Number(gradingType));
    const none = { label: defaultLabel, value: defaultValue };
    if (highest < 0) {
      const labels = scale ? scale.split(',') : [];
      return [none, ...labels.map((label, index) => ({ label: label.trim(), value: index + 1 }))];
    }
    const points = Array.from({ length: highest + 1 }, (_, index) => highest - index);
    return [none, ...points.map((value) => ({ label: String(value), value }))];
  }
}
