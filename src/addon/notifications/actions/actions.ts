import { Component, type OnInit, inject, input, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreContentLinksDelegate } from '@core/contentlinks/content-links-delegate.service';
import type { CoreContentLinksAction } from '@core/contentlinks/content-links.records';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';

/** What the app can do with the address that a notification is about: a button for each. */
@Component({
  selector: 'addon-notifications-actions',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton],
  template: `
    @for (action of actions(); track $index) {
      <ion-button fill="clear" size="small" [disabled]="run.running()" (click)="run(action)">
        <core-icon slot="start" [name]="action.icon || 'eye'" />
        {{ action.message || 'core.view' | translate }}
      </ion-button>
    }
  `,
  styleUrl: './actions.scss',
  host: { '[class.several]': 'actions().length > 1' },
})
export class AddonNotificationsActionsComponent implements OnInit {
  readonly contextUrl = input.required<string>();
  readonly courseId = input<number>();

  private readonly delegate = inject(CoreContentLinksDelegate);
  private readonly sites = inject(CoreSitesProvider);

  protected readonly actions = signal<readonly CoreContentLinksAction[]>([]);
  protected readonly run = action(async ({ action: open }: CoreContentLinksAction) => {
    // What it tells of is newer than what was read.
    const site = await this.sites.getSite();
    await site.ageAnswersStartingWith('').catch(() => undefined);
    await open();
  });

  async ngOnInit(): Promise<void> {
    const actions = await this.delegate.getActionsFor(this.contextUrl(), this.courseId()).catch(() => []);
    this.actions.set(actions.filter(({ sites }) => sites.length));
  }
}
