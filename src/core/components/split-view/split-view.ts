import {
  AfterViewInit,
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  ViewEncapsulation,
  afterNextRender,
  afterRenderEffect,
  computed,
  effect,
  inject,
  input,
  signal,
  viewChild,
} from '@angular/core';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CorePage } from '@core/navigation/page';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CoreGiven, CorePageName } from '@core/navigation/pages';
import { scrollIntoSight } from '@core/services/scroll-into-sight';

/** From this width on both panes show, in pixels. */
const WIDE = 992;

/**
 * A list, which is the content, with a detail pane beside it when there is room. It fills the page below the header:
 *
 *     <core-split-view [opensFirst]="loaded() && !entryId()">
 *       <ion-content>… <ion-item button core-split-row="EntryPage" [params]="{ entryId: entry.id }"> …</ion-content>
 *     </core-split-view>
 *
 * A screen that gets narrower leaves the detail page in sight, over the list.
 */
@Component({
  selector: 'core-split-view',
  imports: [CorePageStack],
  template: `
    <div #list class="core-split-list" [inert]="isCovered()"><ng-content /></div>
    <div class="core-split-details" [hidden]="!isOn() && !isCovered()"><core-page-stack /></div>
  `,
  styleUrl: './split-view.scss',
  encapsulation: ViewEncapsulation.None,
  host: { '[class.core-split-on]': 'isOn()' },
})
export class CoreSplitViewComponent implements AfterViewInit {
  /** True as soon as the list is there, unless the page was asked for one of its items: then the first row may open. */
  readonly opensFirst = input(false);

  private readonly wide = signal(hasRoomForDetails());
  /** Whether both panes show. */
  readonly isOn = this.wide.asReadonly();

  private readonly list = viewChild.required<ElementRef<HTMLElement>>('list');
  private readonly destroyRef = inject(DestroyRef);
  private readonly details = viewChild.required(CorePageStack);
  private readonly injector = inject(Injector);
  private readonly master = inject(CoreNavController);
  private readonly page = inject(CorePage);
  private readonly tab = inject(CoreTabComponent, { optional: true });
  private placeholder?: Promise<void>;
  private wasUsed = false;

  private readonly isShown = computed(() => this.tab?.shown() ?? true);
  protected readonly isCovered = computed(() => !this.isOn() && this.getDetailsNav().pages().length > 1);

  constructor() {
    const look = () => this.onSplitPaneChanged(hasRoomForDetails());
    window.addEventListener('resize', look);
    this.destroyRef.onDestroy(() => window.removeEventListener('resize', look));
    effect(() => {
      const nav = this.getDetailsNav();
      nav.pane.set(this.isOn() ? 'beside' : 'over');
      nav.active.set((this.isOn() || this.isCovered()) && this.isShown());
    });
    afterRenderEffect((onCleanup) => {
      const { nativeElement } = this.list();
      const observer = new MutationObserver(() => nameLandmarks(nativeElement, this.isOn()));
      observer.observe(nativeElement, { subtree: true, attributeFilter: ['role'] });
      nameLandmarks(nativeElement, this.isOn());
      onCleanup(() => observer.disconnect());
    });
    afterRenderEffect(() => {
      const { details } = this.page.chosen;
      if (details && this.page.visible() && this.isShown()) {
        // What was open before a reload comes before what the page opens by itself.
        this.page.chosen.details = undefined;
        void this.push(details.name, details.params);
      } else if (this.opensFirst() && this.isOn() && this.getDetailsNav().visible() && !this.wasUsed) {
        this.list().nativeElement.querySelector<HTMLElement>('.core-split-row')?.click();
      }
    });
  }

  ngAfterViewInit(): void {
    this.placeholder = this.getDetailsNav().setRoot('CorePlaceholderPage');
  }

  /**
   * Opens a page in the detail pane in place of the one there, which may refuse to be left; over the whole screen while
   * only the list shows. Answers whether it opened.
   */
  push<Name extends CorePageName>(page: Name, ...params: CoreGiven<Name>): Promise<boolean>;
  async push(page: CorePageName, params: CorePageParams = {}): Promise<boolean> {
    if (!this.isOn()) {
      await this.master.push(page, params);
      return true;
    }
    this.wasUsed = true;
    await this.placeholder;
    const nav = this.getDetailsNav();
    return ((await nav.top()?.canLeave()) ?? true) && nav.replace(page, params, { animated: false });
  }

  /** For a button that opens a form: it gets the focus, while who chooses from the list goes on there. */
  async pushForm<Name extends CorePageName>(page: Name, ...params: CoreGiven<Name>): Promise<void> {
    if ((await this.push(page, ...params)) && this.isOn()) {
      this.afterRender(() => this.focusDetails());
    }
  }

  focusDetails(): void {
    this.details().focusTopPage();
  }

  /** Reads the list anew, and brings into sight what the user has added to it. */
  async showAdded(read: () => Promise<void>): Promise<void> {
    const list = this.list().nativeElement;
    const known = new Set(list.querySelectorAll('.core-split-row'));
    await read();
    this.afterRender(() => {
      const added = [...list.querySelectorAll('.core-split-row')].find((row) => !known.has(row));
      if (added) {
        scrollIntoSight(added, list);
      }
    });
  }

  /** The stack of the detail pane: its page at the top is the one that shows. */
  getDetailsNav(): CoreNavController {
    return this.details().nav;
  }

  /** The stack of the page that holds the list: what opens there covers both panes. */
  getMasterNav(): CoreNavController {
    return this.master;
  }

  protected onSplitPaneChanged(visible: boolean): void {
    this.wide.set(visible);
  }

  /** Nothing once the user has left. */
  private afterRender(work: () => void): void {
    if (!this.destroyRef.destroyed) {
      afterNextRender(work, { injector: this.injector });
    }
  }
}

/** Whether the screen has room for a list with a page beside it. */
export function hasRoomForDetails(): boolean {
  return window.innerWidth >= WIDE;
}

/** Ionic takes every content for the main one. Beside a detail page the list is not. */
function nameLandmarks(list: HTMLElement, isBeside: boolean): void {
  const [from, to] = isBeside ? ['main', 'complementary'] : ['complementary', 'main'];
  list.querySelectorAll(`ion-content[role=${from}]`).forEach((content) => content.setAttribute('role', to));
}
