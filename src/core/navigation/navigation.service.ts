import { EnvironmentInjector, Injectable, inject, signal } from '@angular/core';
import type { ModalController } from '@ionic/angular/modal-controller';
import { CoreBackButton } from './back-button.service';
import type { CoreNavController } from './nav-controller';
import { CorePageParams, CorePageRegistry } from './page-registry';

/** Opens pages for services, which stand in no page: on the stack that the user sees, as the root, or as a modal. */
@Injectable({ providedIn: 'root' })
export class CoreNavigation {
  private readonly root = signal<CoreNavController | undefined>(undefined);
  private readonly modals = signal<readonly HTMLIonModalElement[]>([]);
  private readonly modalStacks = signal<readonly CoreNavController[]>([]);
  private readonly injector = inject(EnvironmentInjector);
  private controller?: ModalController;
  private readonly registry = inject(CorePageRegistry);
  private readonly backButton = inject(CoreBackButton);

  setRootStack(stack: CoreNavController): void {
    this.root.set(stack);
    this.backButton.listen(() => this.goBack());
  }

  rootStack(): CoreNavController {
    const root = this.root();
    if (!root) {
      throw new Error('The root component has not made its page stack yet');
    }
    return root;
  }

  /** The innermost stack that the user sees. */
  currentStack(): CoreNavController {
    return this.modalStacks().at(-1) ?? this.rootStack().innermost();
  }

  addModalStack(stack: CoreNavController): () => void {
    this.modalStacks.update((stacks) => [...stacks, stack]);
    return () => this.modalStacks.update((stacks) => stacks.filter((other) => other !== stack));
  }

  /** One step back, as the browser's back button means it. Answers whether there was something to go back from. */
  async goBack(): Promise<boolean> {
    if (closeDialog()) {
      return true;
    }
    const modal = this.modals().at(-1);
    if (!modal) {
      return this.rootStack().goBack();
    }
    if (!(await this.modalStacks().at(-1)?.goBack())) {
      await modal.dismiss();
    }
    return true;
  }

  /** Resolves with what the modal was closed with; with nothing when it was dismissed. */
  async openModal<Result>(name: string, params: CorePageParams = {}): Promise<Result | undefined> {
    const [{ createModalController }, { CoreModalComponent }] = await Promise.all([
      import('./modal-controller'),
      import('./modal'),
      this.registry.load(name),
    ]);
    this.controller ??= createModalController(this.injector);
    const modal = await this.controller.create({
      component: CoreModalComponent,
      componentProps: { page: name, params },
    });
    await modal.present();
    this.backButton.opened();
    this.modals.update((modals) => [...modals, modal]);
    const { data } = await modal.onDidDismiss<Result>();
    this.modals.update((modals) => modals.filter((other) => other !== modal));
    return data;
  }
}

/** What Ionic shows above pages and modals. A loading indicator stays until its work is done. */
function closeDialog(): boolean {
  const dialogs = document.querySelectorAll<HTMLIonAlertElement>('ion-alert, ion-popover, ion-loading');
  const dialog = [...dialogs].at(-1);
  if (dialog && dialog.localName !== 'ion-loading') {
    void dialog.dismiss(undefined, 'cancel');
  }
  return dialog !== undefined;
}
