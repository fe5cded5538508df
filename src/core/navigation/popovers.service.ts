import { EnvironmentInjector, Injectable, Type, inject } from '@angular/core';
import type { PopoverController } from '@ionic/angular/popover-controller';
import { loadCode } from '@platform/load-code';
import { CoreBackButton } from './back-button.service';
import { CoreNavigation } from './navigation.service';
import type { CorePageParams } from './page-registry';

/** Shows a component beside what was tapped. */
@Injectable({ providedIn: 'root' })
export class CorePopovers {
  private readonly injector = inject(EnvironmentInjector);
  private readonly backButton = inject(CoreBackButton);
  private readonly navigation = inject(CoreNavigation);
  private controller?: PopoverController;

  /** Loads what popovers need. For one that tells of a lost network, which must be able to open then. */
  prepare() {
    return Promise.all([
      loadCode(() => import('./overlay-controller')),
      loadCode(() => import('./popover')),
      loadCode(() => import('@ionic/angular/popover-controller')),
    ]);
  }

  /**
   * Resolves with what the component hands to `close` of its `CorePopover`; with nothing when the user dismisses it, or left
   * before it came.
   *
   * @param params values for the inputs of the component
   */
  async open<Result>(
    load: () => Promise<Type<unknown>>,
    params: CorePageParams,
    event: Event,
  ): Promise<Result | undefined> {
    // The event forgets its target as soon as it is over.
    const { target } = event;
    const name = nameOf(event);
    const page = this.navigation.currentPage();
    const [[{ createOverlayController }, { CorePopoverComponent }, { PopoverController }], content] = await Promise.all(
      [this.prepare(), loadCode(load)],
    );
    if (this.navigation.currentPage() !== page) {
      return undefined;
    }
    this.controller ??= createOverlayController(PopoverController, this.injector);
    const popover = await this.controller.create({
      component: CorePopoverComponent,
      componentProps: { content, params },
      event: { target } as Event,
      htmlAttributes: { role: 'dialog', 'aria-label': name },
    });
    this.backButton.opened();
    const leaving = popover.onWillDismiss();
    const stopWatching = whenWidthChanges(() => void popover.dismiss());
    await popover.present();
    if (document.activeElement === popover) {
      popover.querySelector<HTMLElement>('core-popover')!.focus({ preventScroll: true });
    }
    const uncover = this.navigation.cover(popover);
    await leaving;
    stopWatching();
    uncover();
    const { data } = await popover.onDidDismiss<Result>();
    return data;
  }
}

/** A popover keeps its place, which can lie outside the screen once a phone was turned. */
function whenWidthChanges(act: () => void): () => void {
  const { clientWidth } = document.documentElement;
  const look = () => document.documentElement.clientWidth !== clientWidth && act();
  addEventListener('resize', look);
  return () => removeEventListener('resize', look);
}

/** Screen readers name a popover by the button that opened it, which Ionic draws inside its own element. */
function nameOf(event: Event): string {
  const elements = event.composedPath().filter((target) => target instanceof Element);
  const label = elements.find(({ ariaLabel }) => ariaLabel)?.ariaLabel;
  return label ?? elements.map(({ textContent }) => textContent.trim()).find((text) => text) ?? '';
}
