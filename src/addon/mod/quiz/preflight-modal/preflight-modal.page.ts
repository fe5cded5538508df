/*
 * Collects, in one shared form, what the access rules of a quiz ask before an attempt. Each rule
 * name is turned into a component and its inputs, and the inputs carry the form itself, so a rule
 * can add its own controls to it. Sending checks that form as a whole and closes the modal with
 * its values; closing by the other way hands over nothing.
 */
import { Component, computed, inject, input } from '@angular/core';
import { FormGroup, ReactiveFormsModule } from '@angular/forms';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { AddonModQuizAccessRuleDelegate } from '../access/access-rule-delegate.service';
import type { QuizAccessRuleInputs } from '../access/access-rule-base';
import type { QuizAttemptRecord, QuizRecord } from '../quiz.records';

/** Asks for what the rules of a quiz want before an attempt. Closes with the values of the form. */
@Component({
  selector: 'page-addon-mod-quiz-preflight-modal',
  imports: [
    CoreCloseButtonComponent,
    CoreDynamicComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    ReactiveFormsModule,
  ],
  templateUrl: './preflight-modal.page.html',
  styleUrl: './preflight-modal.page.scss',
})
export class AddonModQuizPreflightModal {
  /** Translation key, for the button too. */
  readonly title = input.required<string>();
  /** Names of the rules that ask something. */
  readonly rules = input.required<readonly string[]>();
  readonly quiz = input.required<QuizRecord>();
  readonly attempt = input<QuizAttemptRecord>();
  readonly prefetch = input(false);
  readonly siteId = input.required<string>();

  private readonly modal = inject(CoreModal);
  private readonly delegate = inject(AddonModQuizAccessRuleDelegate);
  private readonly domUtils = inject(CoreDomUtilsProvider);

  /**
   * Starts without controls, and nothing in this class adds one. It must stay the same object
   * while the modal is open, since each rule gets a reference to it.
   */
  protected readonly preflightForm = new FormGroup({});
  /**
   * Keeps the order of the rule names. A change of any input read here builds new data for every
   * rule, but with the same form.
   */
  protected readonly accessRulesData = computed(() =>
    this.rules().map((rule) => {
      const { quiz, attempt, prefetch, siteId, preflightForm: form } = this;
      const data: QuizAccessRuleInputs = {
        rule,
        form,
        quiz: quiz(),
        attempt: attempt(),
        prefetch: prefetch(),
        siteId: siteId(),
      };
      return { component: this.delegate.getRuleFormComponent(rule), data };
    }),
  );

  /**
   * An invalid form leaves the modal open with an error. A form without controls counts as valid
   * and closes with an empty object.
   */
  protected readonly sendData = action(() =>
    this.preflightForm.valid
      ? this.modal.close(this.preflightForm.value)
      : this.domUtils.showErrorModal('core.errorinvalidform', true),
  );
  /**
   * Passes no values, whereas sendData passes an object even if no rule added a control.
   */
  protected readonly closeModal = action(() => this.modal.close());
}
