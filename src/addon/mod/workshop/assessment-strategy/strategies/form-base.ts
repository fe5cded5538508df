import { Directive, computed, input, linkedSignal } from '@angular/core';
import type { AddonModWorkshopAnswer, AddonWorkshopAssessmentStrategyData as Data } from '../strategy.records';

/** The form of one of the app's own strategies. Its parts take it as their `form`. */
@Directive()
export abstract class AddonModWorkshopStrategyFormBase {
  readonly assessment = input.required<Data['assessment']>();
  readonly edit = input.required<boolean>();
  readonly selectedValues = input.required<Data['selectedValues']>();
  readonly fieldErrors = input.required<Data['fieldErrors']>();
  readonly strategy = input.required<string>();

  readonly fields = computed(() => this.assessment().form.fields);
  /** `selectedValues` change in place, which no template notices. */
  readonly answers = linkedSignal(() => this.selectedValues().map((answer) => ({ ...answer })));
  /** What is answered is not wrong any more. */
  readonly errors = linkedSignal(() => this.fieldErrors());

  answer(index: number, said: AddonModWorkshopAnswer): void {
    Object.assign(this.selectedValues()[index], said);
    this.answers.update((answers) => answers.with(index, { ...answers[index], ...said }));
    const settled = Object.keys(said).map((name) => [`${name}_${index}`, '']);
    this.errors.update((errors) => ({ ...errors, ...Object.fromEntries(settled) }));
  }
}
