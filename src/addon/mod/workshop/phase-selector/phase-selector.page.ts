/*
 * Shows the phases handed in as inputs as a list of buttons inside a modal, and gives the choice
 * back to whoever opened it. It loads and stores nothing itself: a tap closes the modal with the
 * code of that phase, and the close button closes it without a value. The inputs keep two phases
 * apart, the one looked at, which gets the checkmark, and the one the workshop is in, which gets
 * the small note.
 */
import { Component, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonModWorkshopPhase } from '../workshop.records';

/** Lists the phases of a workshop. Closes with the code of the one to look at, or with nothing. */
@Component({
  selector: 'page-addon-mod-workshop-phase-selector',
  imports: [CoreCloseButtonComponent, CoreIconComponent, CorePageHeaderComponent, CoreTranslatePipe, IonContent],
  template: `
    <core-page-header>
      {{ 'addon.mod_workshop.selectphase' | translate }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content>
      <div class="core-column">
        <ol class="core-group">
          @for (phase of phases(); track phase.code) {
            <li>
              <button
                type="button"
                class="core-row"
                [attr.aria-current]="phase.code === selected() || null"
                [disabled]="!hasContent(phase)"
                (click)="switchPhase(phase.code)"
              >
                <span class="core-row-text">
                  {{ phase.title }}
                  @if (phase.code === workshopPhase()) {
                    <small>{{ 'addon.mod_workshop.userplancurrentphase' | translate }}</small>
                  }
                </span>
                @if (phase.code === selected()) {
                  <core-icon name="checkmark" />
                }
              </button>
            </li>
          }
        </ol>
      </div>
    </ion-content>
  `,
  styles: `
    button:disabled {
      color: var(--ink-soft);
      cursor: default;
    }
  `,
})
export class AddonModWorkshopPhaseSelectorPage {
  /**
   * Code of the phase being looked at when the list opens. It may differ from `workshopPhase`.
   */
  readonly selected = input.required<number>();
  readonly phases = input.required<readonly AddonModWorkshopPhase[]>();
  /** Code of the phase in which the workshop is. */
  readonly workshopPhase = input.required<number>();

  private readonly modal = inject(CoreModal);

  protected readonly closeModal = action(() => this.modal.close());
  /**
   * The code goes to the opener as the result of the modal. Switching what is shown is left to
   * that opener.
   */
  protected readonly switchPhase = action((code: number) => this.modal.close(code));

  /** What is still to come may have tasks already, and some may begin it. */
  protected hasContent({ code, tasks, switchUrl }: AddonModWorkshopPhase): boolean {
    // Codes are compared as numbers, so a phase counts as reached when its code is not above the
    // current one. With the workshop at 20, phases 10 and 20 can be tapped, while 30 can be only
    // if it has a task or a `switchUrl`.
    return this.workshopPhase() >= code || tasks.length > 0 || switchUrl !== undefined;
  }
}
