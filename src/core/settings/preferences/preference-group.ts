import { Component, input } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreProcessorNotification } from '../settings-helper.service';
import type { CorePreferenceChanges } from './preference-changes';
import { CorePreferenceSwitchComponent } from './preference-switch';

export interface CorePreferenceRow {
  readonly label: string;
  readonly notification: CoreProcessorNotification;
}

/** Preferences that belong together, each with a switch for when the user is online and one for when they are not. */
@Component({
  selector: 'core-preference-group',
  imports: [CorePreferenceSwitchComponent, CoreTranslatePipe],
  template: `
    <div class="heading">
      <h2 class="core-heading">{{ title() }}</h2>
      @for (state of states; track state) {
        <span aria-hidden="true">{{ 'core.settings.' + state | translate }}</span>
      }
    </div>
    <div class="core-group">
      @for (row of rows(); track row.label) {
        <div class="notification">
          <h3>{{ row.label }}</h3>
          @for (state of states; track state) {
            <div class="state">
              <span aria-hidden="true">{{ 'core.settings.' + state | translate }}</span>
              @if (disabled()) {
                <small>{{ 'core.settings.disabled' | translate }}</small>
              } @else {
                <core-preference-switch
                  [notification]="row.notification"
                  [state]="state"
                  [label]="row.label"
                  [changes]="changes()"
                />
              }
            </div>
          }
        </div>
      }
    </div>
  `,
  styleUrl: './preference-group.scss',
})
export class CorePreferenceGroupComponent {
  readonly title = input.required<string>();
  readonly rows = input.required<readonly CorePreferenceRow[]>();
  /** Whether the user hears of nothing for now. */
  readonly disabled = input.required<boolean>();
  readonly changes = input.required<CorePreferenceChanges>();

  protected readonly states = ['loggedin', 'loggedoff'] as const;
}
