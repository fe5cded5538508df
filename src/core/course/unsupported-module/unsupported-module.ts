import { Component, effect, inject, input, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import type { CoreCourseRecord } from '@core/courses/courses.records';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';
import type { CoreCourseModuleRecord } from '../course.records';
import { CoreCourseModuleDelegate } from '../module-delegate.service';
import { CoreCourseModuleDescriptionComponent } from '../module/module-description';

/** Stands in place of an activity that the app cannot show, and says why. */
@Component({
  selector: 'core-course-unsupported-module',
  imports: [CoreCourseModuleDescriptionComponent, CoreIconComponent, CoreLinkDirective, CoreTranslatePipe, IonButton],
  templateUrl: './unsupported-module.html',
  styleUrl: './unsupported-module.scss',
})
export class CoreCourseUnsupportedModuleComponent {
  readonly module = input.required<CoreCourseModuleRecord>();
  readonly course = input<CoreCourseRecord>();

  private readonly delegate = inject(CoreCourseModuleDelegate);
  protected readonly reason = signal<'disabled' | 'siteoutdated' | 'unknown' | undefined>(undefined);

  constructor() {
    effect(() => void this.findReason(this.module()));
  }

  /** After a reload the app does not know the type yet. */
  private async findReason(module: CoreCourseModuleRecord): Promise<void> {
    await this.delegate.whenTypesLoaded([module]);
    const isKnown = this.delegate.handlerForType(module.modname);
    const isDisabled = this.delegate.isTypeDisabledInSite(module.modname);
    this.reason.set(isDisabled ? 'disabled' : isKnown ? 'siteoutdated' : 'unknown');
  }
}
