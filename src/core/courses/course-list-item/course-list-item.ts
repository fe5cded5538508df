import { Component, type OnInit, computed, inject, input, signal } from '@angular/core';
import type { OfferedCourse } from '@contract/courses';
import { CoreIconComponent } from '@core/components/icon';
import { CoreCourseFormatDelegate } from '@core/course/format-delegate.service';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { CoreCoursesProvider } from '../courses.service';

interface EnrolmentSign {
  /** Translation key. */
  readonly name: string;
  readonly icon: string;
}

const SIGNS: Readonly<Record<string, EnrolmentSign>> = {
  self: { name: 'core.courses.selfenrolment', icon: 'unlock' },
  guest: { name: 'core.courses.allowguests', icon: 'person' },
  paypal: { name: 'core.courses.paymentrequired', icon: 'cash' },
};

/** The row of any course of the site, with the ways into it for those who are not enrolled. */
@Component({
  selector: 'core-courses-course-list-item',
  imports: [CoreFormatTextDirective, CoreIconComponent, CoreTranslatePipe, IonItem, IonLabel],
  template: `
    <ion-item
      button
      [title]="course().fullname"
      [disabled]="course().visible === 0"
      [detail]="course().visible !== 0"
      (click)="openCourse()"
    >
      <core-icon slot="start" name="fa-graduation-cap" />
      <ion-label class="ion-text-wrap"><core-format-text [text]="course().fullname" /></ion-label>
      @if (isEnrolled() === false) {
        @for (sign of enrollment(); track sign.name) {
          <core-icon slot="end" role="img" [name]="sign.icon" [attr.aria-label]="sign.name | translate" />
        }
      }
    </ion-item>
  `,
})
export class CoreCoursesCourseListItemComponent implements OnInit {
  readonly course = input.required<OfferedCourse>();

  private readonly courses = inject(CoreCoursesProvider);
  private readonly formats = inject(CoreCourseFormatDelegate);
  private readonly navCtrl = inject(CoreNavController);

  protected readonly isEnrolled = signal<boolean | undefined>(undefined);
  protected readonly enrollment = computed(() =>
    this.course().enrollmentmethods.flatMap((method) => SIGNS[method] ?? []),
  );

  async ngOnInit(): Promise<void> {
    const enrolled = await this.courses.getUserCourse(this.course().id).catch(() => undefined);
    this.isEnrolled.set(enrolled !== undefined);
  }

  protected readonly openCourse = action(async () => {
    const course = this.course();
    await (this.isEnrolled()
      ? this.formats.openCourse(this.navCtrl, course)
      : this.navCtrl.push('CoreCoursesCoursePreviewPage', { course }));
  });
}
