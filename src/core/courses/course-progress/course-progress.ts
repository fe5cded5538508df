/*
 * Shows one enrolled course as a card with its colour, progress and download state, and opens the
 * course on demand. Everything comes from the record in the input, including a download status
 * that was read along with the list, and the computed values follow when the record is replaced.
 * OnPush fits this, because the signals themselves mark the card for checking.
 */
import { ChangeDetectionStrategy, Component, type OnInit, computed, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreProgressBarComponent } from '@core/components/progress-bar';
import { CoreCourseDownloadControl } from '@core/course/course-download-control';
import { CoreCourseFormatDelegate } from '@core/course/format-delegate.service';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePageRegistry } from '@core/navigation/page-registry';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { CoreEnrolledCourseRecord } from '../courses.records';

/** The card of a course in which the user is enrolled. What the host puts inside follows the progress. */
@Component({
  selector: 'core-courses-course-progress',
  // Each row that is added would look through all the others.
  changeDetection: ChangeDetectionStrategy.OnPush,
  imports: [
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreProgressBarComponent,
    CoreTranslatePipe,
    IonButton,
    IonSpinner,
  ],
  templateUrl: './course-progress.html',
  styleUrl: './course-progress.scss',
})
export class CoreCoursesCourseProgressComponent implements OnInit {
  readonly course = input.required<CoreEnrolledCourseRecord>();

  private readonly formats = inject(CoreCourseFormatDelegate);
  private readonly navCtrl = inject(CoreNavController);
  private readonly registry = inject(CorePageRegistry);

  /**
   * The second argument hands over the status that the record already carries, as a signal that
   * changes with the record.
   */
  protected readonly download = new CoreCourseDownloadControl(
    this.course,
    computed(() => this.course().downloadStatus),
  );
  /**
   * The last digit of the id picks one of ten classes, so a course keeps its colour in any list:
   * 47 gives core-course-color-7 and 120 gives core-course-color-0.
   */
  protected readonly colour = computed(() => `core-course-color-${this.course().id % 10}`);
  /**
   * Missing progress becomes -1 and hides the bar, while 0 is real progress and shows it.
   */
  protected readonly hasProgress = computed(() => (this.course().progress ?? -1) >= 0);

  ngOnInit(): void {
    // Neither call is awaited, so the card is drawn without waiting for them.
    void this.registry.expect('CoreCourseSectionPage');
    if (this.download.enabled) {
      void this.download.readStatus();
    }
  }

  protected readonly openCourse = action(() => this.formats.openCourse(this.navCtrl, this.course()));
}
