import { EnvironmentInjector, Injectable, computed, inject, signal } from '@angular/core';
import type { ModalController } from '@ionic/angular/modal-controller';
import { loadCode } from '@platform/load-code';
import { CoreBackButton, MAY_LEAVE } from './back-button.service';
import type { CoreNavController } from './nav-controller';
import type { CorePage } from './page';
import { type CorePageParams, CorePageRegistry } from './page-registry';
import type { CoreGiven, CorePageName } from './pages';

export interface CoreModalOptions {
  /** On a large screen, too, where others are a box. */
  readonly fullScreen?: boolean;
  /** For a page without a height of its own, such as a frame: others are as high as what they show. */
  readonly isTall?: boolean;
  /** Asked when the page has loaded. Without it the modal opens only while the user is still where they were. */
  readonly isWanted?: () => boolean;
}

export interface CoreShownModal<Result> {
  /** Resolves with what the modal was closed with; with nothing when it was dismissed. */
  readonly closed: Promise<Result | undefined>;
}

interface OpenModal {
  readonly page: CorePageName;
  readonly element: HTMLIonModalElement;
  stack?: CoreNavController;
}

/** Opens pages for services, which stand in no page: on the stack that the user sees, as the root, or as a modal. */
@Injectable({ providedIn: 'root' })
export class CoreNavigation {
  private readonly covers = signal(0);
  /** Something lies over the app's own pages: neither the keyboard nor a screen reader should get there. */
  readonly isCovered = computed(() => this.covers() > 0);

  private readonly injector = inject(EnvironmentInjector);
  private readonly registry = inject(CorePageRegistry);
  private readonly backButton = inject(CoreBackButton);
  private controller?: ModalController;
  private root?: CoreNavController;
  private modals: readonly OpenModal[] = [];
  private leaving = false;

  setRootStack(stack: CoreNavController): void {
    this.root = stack;
    this.backButton.listen(() => this.goBack());
  }

  rootStack(): CoreNavController {
    if (!this.root) {
      throw new Error('The root component has not made its page stack yet');
    }
    return this.root;
  }

  /** The innermost stack that the user sees. */
  currentStack(): CoreNavController {
    return this.modals.at(-1)?.stack ?? this.rootStack().innermost();
  }

  /** The page that the user sees. What takes long compares it with the one before, and opens nothing once that was left. */
  currentPage(): CorePage | undefined {
    return (this.modals.at(-1)?.stack ?? this.root?.innermost())?.top();
  }

  /** One step back, as the browser's back button means it. Answers whether there was something to go back from. */
  async goBack(): Promise<boolean> {
    if (closeDialog()) {
      return true;
    }
    const modal = this.modals.at(-1);
    if (!modal) {
      return this.rootStack().goBack();
    }
    if (!(await modal.stack?.goBack())) {
      await modal.element.dismiss();
    }
    return true;
  }

  /** Resolves with what the modal was closed with; with nothing when it was dismissed, or not wanted any more. */
  async openModal<Name extends CorePageName, Result>(
    name: Name,
    ...given: [...params: CoreGiven<Name>, options?: CoreModalOptions]
  ): Promise<Result | undefined> {
    const modal = await this.showModal<Name, Result>(name, ...given);
    return modal?.closed;
  }

  /** For whoever waits only until the page shows. Resolves with nothing when it is not wanted any more. */
  showModal<Name extends CorePageName, Result>(
    name: Name,
    ...given: [...params: CoreGiven<Name>, options?: CoreModalOptions]
  ): Promise<CoreShownModal<Result> | undefined>;
  async showModal<Result>(
    name: CorePageName,
    params: CorePageParams = {},
    { fullScreen = false, isTall = false, isWanted = this.untilLeft() }: CoreModalOptions = {},
  ): Promise<CoreShownModal<Result> | undefined> {
    const [{ createOverlayController }, { CoreModalComponent }, { ModalController }] = await Promise.all([
      loadCode(() => import('./overlay-controller')),
      loadCode(() => import('./modal')),
      loadCode(() => import('@ionic/angular/modal-controller')),
      this.registry.load(name),
    ]);
    if (!isWanted()) {
      return undefined;
    }
    this.controller ??= createOverlayController(ModalController, this.injector);
    const stackMade = (stack: CoreNavController) => (modal.stack = stack);
    const element = await this.controller.create({
      component: CoreModalComponent,
      componentProps: { page: name, params, stackMade },
      cssClass: [fullScreen ? 'core-full-screen' : '', isTall ? 'core-tall' : ''],
    });
    const modal: OpenModal = { page: name, element };
    this.modals = [...this.modals, modal];
    this.backButton.opened();
    await element.present();
    return { closed: this.followModal(modal) };
  }

  /** The overlay holds the keyboard and the screen reader until the answer is called. */
  cover(overlay: HTMLElement): () => void {
    // Ionic's attribute keeps Tab from all that it holds.
    overlay.removeAttribute('tabindex');
    this.covers.update((count) => count + 1);
    return () => this.covers.update((count) => count - 1);
  }

  /** Answers whether the page was open in a modal and has closed. */
  async closeModal(page: CorePageName, result?: unknown): Promise<boolean> {
    const modal = this.modals.findLast((other) => other.page === page);
    return modal ? modal.element.dismiss(result) : false;
  }

  /** Before something else takes the place of all that is open. Answers false when the user wants to stay on a page. */
  async leaveAll(): Promise<boolean> {
    this.leaving = true;
    return this.closeAll().finally(() => (this.leaving = false));
  }

  /** Asks nobody. The one on top covers the others until they are gone. */
  async closeModals(): Promise<void> {
    for (const { element } of this.modals) {
      element.canDismiss = true;
      await element.dismiss();
    }
    await this.leaveAll();
  }

  /** What open pages still save meanwhile may be refused, which must not bring back a page that the user closes. */
  isLeaving(): boolean {
    return this.leaving;
  }

  private async followModal<Result>(modal: OpenModal): Promise<Result | undefined> {
    const uncover = this.cover(modal.element);
    await modal.element.onWillDismiss();
    uncover();
    const { data } = await modal.element.onDidDismiss<Result>();
    this.modals = this.modals.filter((other) => other !== modal);
    return data;
  }

  private async closeAll(): Promise<boolean> {
    for (const { element } of this.modals.toReversed()) {
      if (!(await element.dismiss())) {
        return false;
      }
    }
    const mayLeave = await this.rootStack().canLeave();
    if (mayLeave) {
      // What these pages still wait for goes on without them, and nobody answers what they ask.
      document.querySelectorAll<Dialog>(DIALOGS).forEach((dialog) => void (isNotice(dialog) || dialog.dismiss()));
    }
    return mayLeave;
  }

  private untilLeft(): () => boolean {
    const page = this.currentPage();
    return () => this.currentPage() === page;
  }
}

const DIALOGS = 'ion-alert, ion-action-sheet, ion-popover, ion-loading';

/** What Ionic shows above pages and modals. */
interface Dialog extends HTMLIonAlertElement {
  /** False as soon as it begins to close. */
  readonly presented: boolean;
}

/**
 * A loading indicator stays until its work is done, unless its user may leave the page that waits for that. It is hidden
 * while the work waits for the modal above it.
 */
function closeDialog(): boolean {
  const dialogs = document.querySelectorAll<Dialog>(DIALOGS);
  const dialog = [...dialogs].findLast((shown) => shown.presented && getComputedStyle(shown).visibility !== 'hidden');
  if (dialog && dialog.localName !== 'ion-loading') {
    void dialog.dismiss(undefined, 'cancel');
  }
  return !!dialog && !dialog.classList.contains(MAY_LEAVE);
}

/** It only tells something, and may come with what takes the place of the pages. */
function isNotice({ localName, buttons }: Dialog): boolean {
  return localName === 'ion-alert' && !buttons.some((button) => typeof button === 'object' && button.role);
}
