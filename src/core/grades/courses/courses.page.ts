import { Component, type OnInit, computed, inject } from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreRefresherComponent } from '@core/components/refresher';
import { CoreSplitRowDirective } from '@core/components/split-view/split-row';
import { CoreSplitViewComponent } from '@core/components/split-view/split-view';
import { followProgress } from '@core/course/follow-progress';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreContent, type CoreRefresher } from '@core/services/content';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreGradesProvider, GRADES_KEYS } from '../grades.service';

/** The courses of the signed-in user, with the grade in each. */
@Component({
  selector: 'page-core-grades-courses',
  imports: [
    CoreEmptyBoxComponent,
    CoreFormatTextDirective,
    CoreLoadingComponent,
    CorePageHeaderComponent,
    CoreRefresherComponent,
    CoreSplitRowDirective,
    CoreSplitViewComponent,
    CoreTranslatePipe,
    IonContent,
  ],
  templateUrl: './courses.page.html',
})
export class CoreGradesCoursesPage implements OnInit {
  private readonly provider = inject(CoreGradesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly content = new CoreContent(() => this.provider.getCourseGrades(), undefined, 'core.grades.errorload');

  protected readonly grades = computed(() =>
    this.content.value()?.map((grade) => ({ ...grade, title: this.textUtils.cleanTags(grade.courseFullName) })),
  );
  protected readonly gradesLoaded = this.content.loaded;
  protected readonly reading = this.content.reading;
  protected readonly hasGrades = computed(() => !!this.grades()?.length);

  constructor() {
    followProgress(this.content, GRADES_KEYS);
  }

  ngOnInit(): void {
    void this.content.load();
  }

  protected refreshGrades(refresher: CoreRefresher): Promise<void> {
    return this.content.refresh(refresher, () => this.provider.invalidateCourseGrades());
  }
}
