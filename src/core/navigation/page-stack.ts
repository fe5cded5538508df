import { NgComponentOutlet } from '@angular/common';
import { Component, ElementRef, OnInit, afterRenderEffect, inject, input } from '@angular/core';
import { type CoreEarlierPage, CoreNavController } from './nav-controller';
import type { CorePageParams } from './page-registry';
import type { CorePageName } from './pages';

/** Shows a stack of pages. The pages below the top one keep their state. */
@Component({
  selector: 'core-page-stack',
  imports: [NgComponentOutlet],
  providers: [CoreNavController],
  template: `
    @for (page of nav.pages(); track page.id) {
      <div
        #element
        class="ion-page"
        tabindex="-1"
        [class.covered]="page !== nav.top()"
        [inert]="page !== nav.top()"
        [animate.enter]="page.animated ? 'page-enter' : ''"
        (focusin)="focused.set(element, innermost($event))"
      >
        <ng-container *ngComponentOutlet="page.component; inputs: page.inputs; injector: page.injector" />
      </div>
    }
  `,
  styleUrl: './page-stack.scss',
})
export class CorePageStack implements OnInit {
  /** Navigation name of the first page; without one the stack waits for its first `setRoot`. */
  readonly root = input<CorePageName>();
  readonly rootParams = input<CorePageParams>();
  /** Where the user goes back to from the first page. */
  readonly earlier = input<readonly CoreEarlierPage[]>([]);

  readonly nav = inject(CoreNavController);
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);
  /** What had the focus last in each page. */
  protected readonly focused = new WeakMap<Element, HTMLElement>();

  constructor() {
    afterRenderEffect(() => {
      // At the start there is nobody to take along yet, and asking for the focus lays the page out once more. Who
      // chooses from a list goes on there. `pushForm` of the split view takes along whoever wants to write.
      if (this.nav.top() && this.nav.pane() !== 'beside' && navigator.userActivation?.hasBeenActive !== false) {
        this.focusTopPage();
      }
    });
  }

  async ngOnInit(): Promise<void> {
    const root = this.root();
    if (root) {
      this.nav.earlier.set(this.earlier());
      await this.nav.setRoot(root, this.rootParams());
    }
  }

  /**
   * Takes the keyboard and the screen reader along: to a new page, unless the page has chosen a place itself, and back to
   * what the user has opened a page with.
   */
  focusTopPage(): void {
    const page = this.element.nativeElement.lastElementChild;
    if (page instanceof HTMLElement && !page.contains(document.activeElement)) {
      this.focused.get(page)?.focus({ preventScroll: true });
      // It may be gone by now.
      if (!page.contains(document.activeElement)) {
        focusPage(page);
      }
    }
  }

  /** Ionic's buttons hold the one that gets the focus inside. */
  protected innermost(event: Event): HTMLElement {
    return event.composedPath()[0] as HTMLElement;
  }
}

/** Its heading tells those who don't see it where they are. */
export function focusPage(page: HTMLElement): void {
  page.querySelector<HTMLElement>('.core-page-title')?.focus({ preventScroll: true });
  if (!page.contains(document.activeElement)) {
    page.focus({ preventScroll: true });
  }
}
