import { Component, Signal, computed, contentChildren, inject, input } from '@angular/core';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { bringToHeader } from '@core/navigation/header-parts';
import { CorePopovers } from '@core/navigation/popovers.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreContextMenuItemComponent } from './context-menu-item';

/**
 * A menu in the header of the page, wherever it stands there. All that meet in one header show as one menu:
 *
 *     <core-context-menu>
 *       <core-context-menu-item [priority]="700" [content]="'core.refresh' | translate" (action)="refresh($event)" />
 *     </core-context-menu>
 */
@Component({ selector: 'core-context-menu', template: '', styles: ':host { display: none; }' })
export class CoreContextMenuComponent {
  readonly icon = input('more');
  readonly ariaLabel = input<string>();
  readonly title = input<string>();
  readonly hideMenu = input<unknown>(false);

  private readonly items = contentChildren(CoreContextMenuItemComponent, { descendants: true });
  readonly shownItems = computed(() =>
    this.utils.isTrueOrOne(this.hideMenu()) ? [] : this.items().filter((item) => !item.isHidden()),
  );

  private readonly popovers = inject(CorePopovers);
  private readonly utils = inject(CoreUtilsProvider);

  constructor() {
    bringToHeader({ menu: this, shown: inject(CoreTabComponent, { optional: true })?.shown });
  }

  /** Shows the entries of all these menus, and follows them while it is open. */
  async showContextMenu(event: Event, menus: Signal<readonly CoreContextMenuComponent[]>): Promise<void> {
    const title = computed(() =>
      menus()
        .find((menu) => menu.title())
        ?.title(),
    );
    const items = computed(() =>
      menus()
        .flatMap((menu) => menu.shownItems())
        .sort((one, other) => other.priority() - one.priority()),
    );
    const load = () => import('./context-menu-popover').then((m) => m.CoreContextMenuPopoverComponent);
    await this.popovers.open(load, { title, items }, event);
  }
}
