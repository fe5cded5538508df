import { NgTemplateOutlet } from '@angular/common';
import { Component, type OnInit, ViewEncapsulation, computed, inject, input, numberAttribute } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { followProgress } from '@core/course/follow-progress';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreGradesHelperProvider } from '../grades-helper.service';
import { isCategory } from '../grades-table';
import { CoreGradesProvider, GRADES_KEYS } from '../grades.service';
import { CoreGradesTextDirective } from './grades-text';

const GRADE_PAGE = 'CoreGradesGradePage';

/** The grades of a user in a course as a table. It fills the page below the header. What it contains stands above. */
@Component({
  selector: 'core-grades-course',
  imports: [
    CoreEmptyBoxComponent,
    CoreGradesTextDirective,
    CoreIconComponent,
    CoreLoadingComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
    NgTemplateOutlet,
  ],
  templateUrl: './course.html',
  styleUrl: './course.scss',
  encapsulation: ViewEncapsulation.None,
  host: { '[class.in-split-view]': 'split' },
})
export class CoreGradesCourseComponent implements OnInit {
  readonly courseId = input.required<number>();
  readonly userId = input.required<number>();
  /** The item whose row is marked until another one is opened. */
  readonly gradeId = input(undefined, { transform: numberAttribute });

  private readonly grades = inject(CoreGradesProvider);
  private readonly helper = inject(CoreGradesHelperProvider);
  private readonly nav = inject(CoreNavController);
  protected readonly split = inject(CoreSplitViewComponent, { optional: true });

  private readonly content = new CoreContent(
    () => this.helper.getGradesTable(this.courseId(), this.userId()),
    undefined,
    'core.grades.errorload',
  );
  protected readonly gradesTable = this.content.value;
  protected readonly gradesLoaded = this.content.loaded;
  protected readonly reading = this.content.reading;
  protected readonly rows = computed(() => {
    const { columns = [], rows = [] } = this.gradesTable() ?? {};
    return rows.map((row) => ({
      ...row,
      isOuter: row.colspan + (isCategory(row) ? 1 : 0) === columns[0].colspan,
      cells: columns.flatMap(({ name, hiddenPhone }) => {
        const text = name === 'gradeitem' ? undefined : row[name];
        return text === undefined || text === null ? [] : [{ name, hiddenPhone, text }];
      }),
    }));
  });

  /** The item that shows beside the table. */
  private readonly shownId = computed(() => {
    const shown = this.split?.isOn() && this.isList() ? this.split.getDetailsNav().top() : undefined;
    return shown?.name === GRADE_PAGE ? shown.params['gradeId'] : undefined;
  });
  protected readonly chosenId = computed(() => this.shownId() ?? this.gradeId());

  constructor() {
    followProgress(this.content, GRADES_KEYS);
  }

  ngOnInit(): void {
    void this.content.load();
  }

  protected refreshGrades(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.grades.invalidateUserGrades(this.courseId(), this.userId()));
  }

  protected readonly gotoGrade = action(async (gradeId: number) => {
    const params = { courseId: this.courseId(), userId: this.userId(), gradeId };
    if (!this.split || !this.isList()) {
      await this.nav.push(GRADE_PAGE, params);
    } else if (gradeId !== this.shownId()) {
      await this.split.push(GRADE_PAGE, params);
    }
  });

  /** Whether the table is the list of its split view, and not what stands beside the list. */
  private isList(): boolean {
    return !this.nav.pane();
  }
}
