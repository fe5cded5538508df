import { Component, Signal, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreLinkDirective } from '@core/directives/link';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePopover } from '@core/navigation/popover';
import { action } from '@core/services/action';
import { IonBadge } from '@ionic/angular/ion-badge';
import { IonItem } from '@ionic/angular/ion-item';
import { IonLabel } from '@ionic/angular/ion-label';
import { IonList } from '@ionic/angular/ion-list';
import { IonListHeader } from '@ionic/angular/ion-list-header';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import type { CoreContextMenuItemComponent } from './context-menu-item';

/** The open menu. */
@Component({
  selector: 'core-context-menu-popover',
  imports: [
    CoreFormatTextDirective,
    CoreIconComponent,
    CoreLinkDirective,
    CoreTranslatePipe,
    IonBadge,
    IonItem,
    IonLabel,
    IonList,
    IonListHeader,
    IonSpinner,
  ],
  templateUrl: './context-menu-popover.html',
  styleUrl: './context-menu-popover.scss',
})
export class CoreContextMenuPopoverComponent {
  /** Both change while the menu is open. */
  readonly title = input.required<Signal<string | undefined>>();
  readonly items = input.required<Signal<readonly CoreContextMenuItemComponent[]>>();

  private readonly popover = inject(CorePopover);

  private readonly close = action(() => this.popover.close());

  /** A menu that closes stays in sight for a moment. */
  protected itemClicked(item: CoreContextMenuItemComponent): void {
    if (!this.close.running()) {
      item.tap(this.close);
    }
  }
}
