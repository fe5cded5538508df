import { Component, inject, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';

/** Leads through the items of a package: to the one before, to the one after, and to what is said about this one. */
@Component({
  selector: 'core-navigation-bar',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton, IonSpinner],
  templateUrl: './navigation-bar.html',
  styleUrl: './navigation-bar.scss',
})
export class CoreNavigationBarComponent<Item> {
  readonly previous = input<Item>();
  readonly next = input<Item>();
  /** Whether the item that was chosen last is still coming. */
  readonly loading = input(false);
  /** HTML of the site. */
  readonly info = input<string>();
  /** What the information is called. */
  readonly title = input('');
  /** The owner of the files in the information. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** The neighbour to go to. */
  readonly action = output<Item>();

  private readonly textUtils = inject(CoreTextUtilsProvider);

  protected readonly showInfo = action(async () => {
    await this.textUtils.expandText(this.title(), this.info()!, this.component(), this.componentId());
  });
}
