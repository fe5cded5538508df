import { Component, ElementRef, afterNextRender, computed, inject, input } from '@angular/core';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonContent } from '@ionic/angular/ion-content';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { CoreCourseHelperProvider } from '../course-helper.service';
import type { CoreCourseSectionRecord } from '../course.records';

/** Closes with the section that the user chose, or with nothing. */
@Component({
  selector: 'page-core-course-section-selector',
  imports: [
    CoreCloseButtonComponent,
    CoreFormatTextDirective,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonBadge,
    IonContent,
    IonItem,
    IonLabel,
    IonList,
  ],
  template: `
    <core-page-header>
      {{ 'core.course.sections' | translate }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content>
      <ion-list>
        @for (section of listed(); track section.id) {
          <ion-item
            button
            [detail]="false"
            [class.selected]="section.id === selected()?.id"
            [class.dimmed]="!isOpen(section)"
            [attr.aria-current]="section.id === selected()?.id"
            (click)="selectSection(section)"
          >
            <ion-label class="ion-text-wrap">
              <core-format-text [text]="section.name" />
              @if (section.visible === 0) {
                <ion-badge>{{ 'core.course.hiddenfromstudents' | translate }}</ion-badge>
              }
              @if (section.availabilityinfo; as info) {
                <core-format-text class="info" [text]="info" />
              }
            </ion-label>
          </ion-item>
        }
      </ion-list>
    </ion-content>
  `,
  styles: `
    .selected {
      --background: var(--accent-soft);
      font-weight: 600;
    }
    .dimmed {
      --color: var(--ink-soft);
    }
    .info {
      font-size: var(--text-small);
    }
  `,
})
export class CoreCourseSectionSelectorPage {
  readonly sections = input.required<readonly CoreCourseSectionRecord[]>();
  readonly selected = input<CoreCourseSectionRecord>();

  private readonly helper = inject(CoreCourseHelperProvider);
  private readonly modal = inject(CoreModal);

  private readonly element: HTMLElement = inject(ElementRef).nativeElement;

  protected readonly listed = computed(() => this.sections().filter((one) => this.helper.sectionHasContent(one)));

  constructor() {
    afterNextRender(() => this.showSelected());
  }

  protected isOpen({ visible, uservisible }: CoreCourseSectionRecord): boolean {
    return visible !== 0 && uservisible !== false;
  }

  protected readonly selectSection = action(async (section: CoreCourseSectionRecord) => {
    if (this.isOpen(section)) {
      await this.modal.close(section);
    }
  });

  protected readonly closeModal = action(() => this.modal.close());

  /** The list has no size before the modal opens. */
  private showSelected(): void {
    const row = this.element.querySelector('.selected');
    if (row) {
      const sizes = new ResizeObserver(([{ contentRect }]) => {
        if (contentRect.height) {
          row.scrollIntoView({ block: 'center' });
          sizes.disconnect();
        }
      });
      sizes.observe(row);
    }
  }
}
