import { Component, computed, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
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
import { AddonModAssignGradeFieldsComponent } from '../grading/grade-fields';
import { AddonModAssignGradeOptionsComponent } from '../grading/grade-options';
import type { AssignView } from '../submission/submission-view.service';

/** What somebody got for a submission. Teachers give it here. */
@Component({
  selector: 'addon-mod-assign-feedback',
  imports: [
    AddonModAssignFeedbackPluginComponent,
    AddonModAssignGradeFieldsComponent,
    AddonModAssignGradeOptionsComponent,
    CoreDateFormatPipe,
    CoreExternalContentDirective,
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLinkDirective,
    CoreNoteComponent,
    CoreTranslatePipe,
    CoreUserLinkDirective,
    IonButton,
  ],
  templateUrl: './feedback.html',
  styles: `
    .core-grading-summary {
      display: flex;
      align-items: center;
      justify-content: space-between;
      font-size: var(--text-heading);
      font-weight: 600;
    }

    dl {
      margin-top: var(--space-4);
    }

    dd {
      margin: 0;
    }
  `,
})
export class AddonModAssignFeedbackComponent {
  readonly view = input.required<AssignView>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly lang = inject(CoreLangProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  protected readonly canSaveGrades = computed(() => this.view().grading?.canSaveGrades ?? false);
  /** Without the details of an advanced method, which are too wide for a grade. Where the field shows it, it is empty. */
  protected readonly currentGrade = computed(() => {
    const { feedback } = this.view();
    return this.canSaveGrades()
      ? ''
      : this.domUtils.removeElementFromHtml(feedback?.gradefordisplay ?? '', '.advancedgrade');
  });
  /** Those that are only read. */
  protected readonly fixedOutcomes = computed(() =>
    this.view().outcomes.filter(({ itemNumber }) => !this.canSaveGrades() || !itemNumber),
  );
  /** What shows a part reads once, so it is made anew when the site says something new, and not while one writes in it. */
  protected readonly parts = computed(() => (this.view().feedback?.plugins ?? []).map((plugin) => ({ plugin })), {
    equal: (one, other) => JSON.stringify(one) === JSON.stringify(other),
  });

  protected readonly showAdvancedGrade = action((details: string) => {
    const title = this.lang.instant('addon.mod_assign.gradedetails');
    return this.textUtils.expandText(title, details, AddonModAssignProvider.COMPONENT, this.view().assign.cmid);
  });
}
