import {
  AfterViewInit,
  Component,
  ElementRef,
  Injectable,
  afterRenderEffect,
  inject,
  input,
  viewChild,
} from '@angular/core';
import type { CoreNavController } from './nav-controller';
import { CorePageStack } from './page-stack';
import type { CorePageParams } from './page-registry';
import type { CorePageName } from './pages';

/** The modal that a page sits in. Pages get it by injection, and end with `close`: their stack has nothing to go back to. */
@Injectable()
export class CoreModal {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  /** Holds for every way out that the user has: the back button, the Escape key, a tap beside the modal. */
  askBeforeClosing(check: () => Promise<boolean>): void {
    const modal = this.ionModal();
    if (modal) {
      modal.canDismiss = check;
    }
  }

  /** Screen readers name the modal by the title of its page. */
  takeNameFromPage(): void {
    const title = this.element.nativeElement.querySelector('.core-page-title')?.textContent.trim();
    this.ionModal()
      ?.shadowRoot?.querySelector('[role="dialog"]')
      ?.setAttribute('aria-label', title ?? '');
  }

  /** Closes the modal without asking its page, and hands the result to whoever opened it. */
  async close(result?: unknown): Promise<void> {
    const modal = this.ionModal();
    if (modal) {
      modal.canDismiss = true;
      await modal.dismiss(result);
    }
  }

  private ionModal(): HTMLIonModalElement | null {
    return this.element.nativeElement.closest('ion-modal');
  }
}

/** A page in a modal, with a page stack of its own. */
@Component({
  selector: 'core-modal',
  imports: [CorePageStack],
  providers: [CoreModal],
  template: '<core-page-stack [root]="page()" [rootParams]="params()" />',
})
export class CoreModalComponent implements AfterViewInit {
  readonly page = input.required<CorePageName>();
  readonly params = input<CorePageParams>({});
  /** Tells whoever opens the modal which stack it holds. */
  readonly stackMade = input.required<(stack: CoreNavController) => void>();

  private readonly stack = viewChild.required(CorePageStack);
  private readonly own = inject(CoreModal);

  constructor() {
    afterRenderEffect(() => {
      if (this.stack().nav.top()) {
        this.own.takeNameFromPage();
      }
    });
  }

  ngAfterViewInit(): void {
    const { nav } = this.stack();
    this.stackMade()(nav);
    this.own.askBeforeClosing(() => nav.canLeave());
  }
}
