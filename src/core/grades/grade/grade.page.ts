import { NgTemplateOutlet } from '@angular/common';
import { Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { followProgress } from '@core/course/follow-progress';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreGradesHelperProvider } from '../grades-helper.service';
import { RESULTS } from '../grades-table';
import { GRADE_VALUES } from '../grades.records';
import { CoreGradesProvider, GRADES_KEYS } from '../grades.service';

/** One grade of a user in a course; of the signed-in user when none is named. */
@Component({
  selector: 'page-core-grades-grade',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLinkDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreTranslatePipe,
    IonContent,
    NgTemplateOutlet,
  ],
  templateUrl: './grade.page.html',
  styleUrl: './grade.page.scss',
})
export class CoreGradesGradePage implements OnInit {
  readonly courseId = input.required<number>();
  readonly userId = input<number>();
  readonly gradeId = input.required<number>();

  private readonly grades = inject(CoreGradesProvider);
  private readonly helper = inject(CoreGradesHelperProvider);
  private readonly ownId = inject(CoreSitesProvider).getCurrentSiteUserId();
  private readonly learnerId = computed(() => this.userId() || this.ownId);

  private readonly content = new CoreContent(
    () => this.helper.getGradeItem(this.courseId(), this.learnerId(), this.gradeId()),
    undefined,
    'core.grades.errorload',
  );
  protected readonly grade = this.content.value;
  protected readonly gradeLoaded = this.content.loaded;
  protected readonly reading = this.content.reading;
  protected readonly values = GRADE_VALUES;
  protected readonly result = computed(() => RESULTS.find((name) => this.grade()?.[name]));

  constructor() {
    followProgress(this.content, GRADES_KEYS);
  }

  ngOnInit(): void {
    void this.content.load();
  }

  protected refreshGrade(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.grades.invalidateUserGrades(this.courseId(), this.learnerId()));
  }
}
