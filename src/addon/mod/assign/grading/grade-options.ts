import { Component, computed, inject, input } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { AddonModAssignProvider } from '../assign.service';
import type { AssignView } from '../submission/submission-view.service';
import { AddonModAssignGradeForm } from './grade-form';

/** For whom the grade is, and whether the learner may try again. */
@Component({
  selector: 'addon-mod-assign-grade-options',
  imports: [CoreTranslatePipe],
  template: `
    @if (view().assign.teamsubmission && form.canSaveGrades()) {
      <h2 class="core-heading">{{ 'addon.mod_assign.groupsubmissionsettings' | translate }}</h2>
      <div class="core-group">
        <label class="core-row">
          <span class="core-row-text">{{ 'addon.mod_assign.applytoteam' | translate }}</span>
          <input
            #team
            type="checkbox"
            role="switch"
            name="applytoall"
            [checked]="form.values().applyToAll"
            (change)="form.change({ applyToAll: team.checked })"
          />
        </label>
      </div>
    }
    @if (view().assign.attemptreopenmethod !== 'none') {
      <h2 class="core-heading">{{ 'addon.mod_assign.attemptsettings' | translate }}</h2>
      <div class="core-group">
        <div class="core-row">
          <span class="core-row-text">
            {{ 'addon.mod_assign.attemptnumber' | translate }}
            {{ 'addon.mod_assign.outof' | translate: { $a: attempts() } }}
            <small>
              {{ 'addon.mod_assign.attemptreopenmethod' | translate }}:
              {{ 'addon.mod_assign.attemptreopenmethod_' + view().assign.attemptreopenmethod | translate }}
            </small>
          </span>
        </div>
        @if (form.canSaveGrades() && view().grading?.allowAddAttempt) {
          <label class="core-row">
            <span class="core-row-text">{{ 'addon.mod_assign.addattempt' | translate }}</span>
            <input
              #attempt
              type="checkbox"
              role="switch"
              name="addattempt"
              [checked]="form.values().addAttempt"
              (change)="form.change({ addAttempt: attempt.checked })"
            />
          </label>
        }
      </div>
    }
  `,
})
export class AddonModAssignGradeOptionsComponent {
  readonly view = input.required<AssignView>();

  protected readonly form = inject(AddonModAssignGradeForm);
  private readonly lang = inject(CoreLangProvider);

  protected readonly attempts = computed(() => {
    const { assign, submission } = this.view();
    const isUnlimited = assign.maxattempts === AddonModAssignProvider.UNLIMITED_ATTEMPTS;
    const total = isUnlimited ? this.lang.instant('addon.mod_assign.unlimitedattempts') : assign.maxattempts;
    return { current: submission.attemptnumber, total };
  });
}
