import { Component, computed, inject, input, linkedSignal, signal } from '@angular/core';
import { CoreCheckedDirective } from '@core/directives/checked';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreProcessorNotification } from '../settings-helper.service';
import { CoreUserProvider } from '@core/user/user.service';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { CorePreferenceChanges, CorePreferenceProcessors } from './preference-changes';

/** Whether the chosen processor delivers a kind of notification while the user is online, or while they are not. */
@Component({
  selector: 'core-preference-switch',
  imports: [CoreCheckedDirective, CoreTranslatePipe, IonSpinner],
  template: `
    @if (updating()) {
      <ion-spinner [attr.aria-label]="'core.sending' | translate" />
    }
    <input
      #toggle
      type="checkbox"
      role="switch"
      [attr.aria-label]="label() + ': ' + ('core.settings.' + state() | translate)"
      [coreChecked]="checked()"
      [disabled]="notification().currentProcessor.locked || updating()"
      (change)="changePreference(toggle.checked)"
    />
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--space-2);
      align-items: center;
    }
  `,
})
export class CorePreferenceSwitchComponent {
  readonly notification = input.required<CoreProcessorNotification>();
  readonly state = input.required<'loggedin' | 'loggedoff'>();
  /** What the switch is for, without the state. */
  readonly label = input.required<string>();
  readonly changes = input.required<CorePreferenceChanges>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly users = inject(CoreUserProvider);

  private readonly record = computed(() => this.notification().currentProcessor[this.state()]);
  protected readonly checked = linkedSignal(() => this.record().checked);
  protected readonly updating = signal(false);

  protected async changePreference(checked: boolean): Promise<void> {
    const { preferencekey, currentProcessor } = this.notification();
    const state = this.state();
    const find = (processors: CorePreferenceProcessors) =>
      processors.find(({ name }) => name === currentProcessor.name)?.[state];
    this.checked.set(checked);
    this.updating.set(true);
    try {
      await this.changes().send(async (siteId) => {
        const processors = await this.changes().readProcessors(preferencekey);
        const isChosen = (own: CorePreferenceProcessors[number]) =>
          own.name === currentProcessor.name ? checked : own[state].checked;
        const names = processors.filter(isChosen).map(({ name }) => name);
        const preference = `${preferencekey}_${currentProcessor[state].name}`;
        await this.users.updateUserPreference(preference, names.join() || 'none', siteId);
        // The page may have been read anew meanwhile.
        for (const own of [find(processors), find(this.notification().processors)]) {
          Object.assign(own ?? {}, { checked });
        }
      });
    } catch (error) {
      void this.domUtils.showErrorModal(error);
    } finally {
      this.updating.set(false);
      // Meanwhile the user may have chosen another processor.
      this.checked.set(this.record().checked);
    }
  }
}
