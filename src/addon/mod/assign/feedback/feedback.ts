import { Component, computed, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUserLinkDirective } from '@core/user/user-link';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignFeedbackPluginComponent } from '../feedback-plugin';
import type { AssignView } from '../submission/submission-view.service';

/** What the learner got for a submission. */
@Component({
  selector: 'addon-mod-assign-feedback',
  imports: [
    AddonModAssignFeedbackPluginComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonButton,
  ],
  template: `
    @if (view().feedback; as feedback) {
      @if (grade(); as grade) {
        <h2 class="core-heading">{{ 'addon.mod_assign.currentgrade' | translate }}</h2>
        <div class="core-card grade">
          <core-format-text [text]="grade" />
          @if (feedback.advancedgrade; as details) {
            <ion-button
              fill="clear"
              [attr.aria-label]="'addon.mod_assign.gradedetails' | translate"
              (click)="showAdvancedGrade(details)"
            >
              <core-icon slot="icon-only" name="search" />
            </ion-button>
          }
        </div>
      }
      @for (plugin of feedback.plugins; track plugin.type) {
        <addon-mod-assign-feedback-plugin
          [assign]="view().assign"
          [submission]="view().submission"
          [plugin]="plugin"
          [userId]="view().user?.id ?? 0"
        />
      }
      @if (feedback.workflowstate; as state) {
        <h2 class="core-heading">{{ 'addon.mod_assign.markingworkflowstate' | translate }}</h2>
        <div class="core-card">{{ 'addon.mod_assign.markingworkflowstate' + state | translate }}</div>
      }
      @if (view().grader; as grader) {
        <h2 class="core-heading">{{ 'addon.mod_assign.gradedby' | translate }}</h2>
        <div class="core-group">
          <button
            type="button"
            class="core-row"
            core-user-link
            [title]="grader.fullname"
            [userId]="grader.id"
            [courseId]="view().assign.course"
          >
            <img
              core-external-content
              [src]="grader.profileimageurl"
              [alt]="'core.pictureof' | translate: { $a: grader.fullname }"
            />
            <span class="core-row-text">
              {{ grader.fullname }}
              @if (feedback.gradeddate; as date) {
                <small>{{ date * 1000 | coreFormatDate: 'dfmediumdate' }}</small>
              }
            </span>
            <core-icon name="arrow-forward" />
          </button>
        </div>
      }
    }
  `,
  styles: `
    .grade {
      display: flex;
      align-items: center;
      justify-content: space-between;
      font-size: var(--text-heading);
      font-weight: 600;
    }
  `,
})
export class AddonModAssignFeedbackComponent {
  readonly view = input.required<AssignView>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /** Without the details of an advanced method, which are too wide for a grade. */
  protected readonly grade = computed(() =>
    this.domUtils.removeElementFromHtml(this.view().feedback?.gradefordisplay ?? '', '.advancedgrade'),
  );

  protected readonly showAdvancedGrade = action((details: string) => {
    const title = this.lang.instant('addon.mod_assign.gradedetails');
    return this.textUtils.expandText(title, details, AddonModAssignProvider.COMPONENT, this.view().assign.cmid);
  });
}
