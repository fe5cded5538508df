import { Component, booleanAttribute, input } from '@angular/core';
import type { AddonModWorkshopAccessInfo, AddonModWorkshopRecord } from '../workshop.records';

/** An assessment in the form that its workshop's strategy asks for. */
@Component({ selector: 'addon-mod-workshop-assessment-strategy', template: '' })
export class AddonModWorkshopAssessmentStrategyComponent {
  readonly workshop = input.required<AddonModWorkshopRecord>();
  readonly access = input.required<AddonModWorkshopAccessInfo>();
  readonly assessmentId = input.required<number>();
  /** The reviewer. */
  readonly userId = input.required<number>();
  readonly strategy = input.required<string>();
  /** Whether the user fills it in. */
  readonly edit = input(false, { transform: booleanAttribute });

  /** Whether there is anything that a save would send. */
  hasAssessmentChanged(): boolean {
    return false;
  }

  /** Sends the assessment or keeps it on the device. Answers whether that was done: false when something is missing. */
  async saveAssessment(): Promise<boolean> {
    return false;
  }
}
