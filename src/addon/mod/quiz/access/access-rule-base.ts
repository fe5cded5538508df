import { Directive, input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { QuizAttemptRecord, QuizRecord } from '../quiz.records';

/** What every part of the form before an attempt gets. */
export interface QuizAccessRuleInputs {
  readonly rule: string;
  readonly quiz: QuizRecord;
  readonly attempt?: QuizAttemptRecord;
  /** The quiz is being downloaded, not attempted. */
  readonly prefetch: boolean;
  readonly siteId: string;
  /** Gets the controls of the rule. */
  readonly form: FormGroup;
}

@Directive()
export abstract class AddonModQuizAccessRuleBase {
  readonly rule = input.required<string>();
  readonly quiz = input.required<QuizRecord>();
  readonly attempt = input<QuizAttemptRecord>();
  readonly prefetch = input(false);
  readonly siteId = input.required<string>();
  readonly form = input.required<FormGroup>();
}
