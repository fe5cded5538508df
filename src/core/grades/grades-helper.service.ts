import { Injectable, inject } from '@angular/core';
import type { GradeItem, ModuleGradeItem } from '@contract/grades';
import { CoreCourseProvider } from '@core/course/course.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { buildTable, findValues, isCategory } from './grades-table';
import type { CoreGradesGradeItem, CoreGradesMenuEntry, CoreGradesTable } from './grades.records';
import { CoreGradesProvider } from './grades.service';

/** Grades in the form in which screens and forms need them. */
@Injectable({ providedIn: 'root' })
export class CoreGradesHelperProvider {
  private readonly course = inject(CoreCourseProvider);
  private readonly grades = inject(CoreGradesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /** Nothing when the course has no grades for the user. */
  async getGradesTable(courseId: number, userId: number, siteId?: string): Promise<CoreGradesTable | undefined> {
    const { columns, items } = await this.grades.getGradeItems(courseId, userId, siteId);
    if (!items.length) {
      return undefined;
    }
    const table = buildTable(columns, items);
    return { ...table, rows: table.rows.map((row, index) => ({ ...row, ...this.findPicture(items[index]) })) };
  }

  /** One item of the table, with the values that the site shows. */
  async getGradeItem(
    courseId: number,
    userId: number,
    gradeId: number,
    siteId?: string,
  ): Promise<CoreGradesGradeItem | undefined> {
    const { columns, items } = await this.grades.getGradeItems(courseId, userId, siteId);
    const item = items.find(({ id }) => id === gradeId);
    return (
      item && {
        itemname: item.itemname,
        link: item.link,
        ...this.findPicture(item),
        ...Object.fromEntries(findValues(columns).map((name) => [name, item[name]])),
      }
    );
  }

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

  private findPicture(item: GradeItem): Pick<CoreGradesGradeItem, 'icon' | 'image'> {
    return item.module
      ? { image: this.course.getModuleIconSrc(item.module) }
      : { icon: isCategory(item) ? 'folder' : 'stats' };
  }
}
