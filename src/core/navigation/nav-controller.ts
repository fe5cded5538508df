import { DestroyRef, Injectable, Injector, Type, computed, inject, signal, untracked } from '@angular/core';
import { CoreBackButton } from './back-button.service';
import { CorePage } from './page';
import type { CoreGiven, CorePageName } from './pages';
import { type CorePageParams, CorePageRegistry } from './page-registry';

/** A page from before a reload, which is not loaded yet. */
export interface CoreEarlierPage {
  readonly name: CorePageName;
  readonly params: CorePageParams;
}

export interface CoreNavOptions {
  readonly animated?: boolean;
}

/**
 * A pane stands beside the page that holds it and shares its header, or over it with a header of its own. It shows one
 * page; what that page opens covers them both.
 */
export type CorePane = 'beside' | 'over';

/**
 * What a page shows first is asked for before it is drawn, which keeps a slow device busy for longer than the answer takes.
 * In milliseconds.
 */
const HEAD_START = 20;

/**
 * One stack of pages: the app's own, that of a tab, of a detail pane or of a modal. Components get the nearest one. Ionic's
 * own needs the instance of a component to ask before leaving, and sends no event when a tab changes.
 */
@Injectable()
export class CoreNavController {
  readonly pages = signal<readonly CorePage[]>([]);
  readonly top = computed(() => this.pages().at(-1));
  /** Set for the stack of a pane. */
  readonly pane = signal<CorePane | undefined>(undefined);
  /** Pages below the first one, from before a reload. Each loads when the user goes back to it. */
  readonly earlier = signal<readonly CoreEarlierPage[]>([]);
  readonly canGoBack = computed(
    () => this.pages().length + this.earlier().length > 1 && this.pages().length > 0 && this.pane() !== 'beside',
  );
  /** Whether this stack is the one shown where several lie side by side, as those of tabs do. */
  readonly active = signal(true);
  /** How the user gets to this stack, for one of several. */
  select = (): unknown => undefined;
  readonly visible = computed((): boolean => this.active() && (this.holder?.visible() ?? true));

  private readonly registry = inject(CorePageRegistry);
  private readonly injector = inject(Injector);
  private readonly backButton = inject(CoreBackButton);
  private readonly holder = inject(CorePage, { optional: true });
  /** The last request wins: a page that loads slowly does not come over one that was asked for later. */
  private requests = 0;
  private leaving?: Promise<boolean>;

  constructor() {
    const stacks = this.holder?.stacks;
    stacks?.update((others) => [...others, this]);
    inject(DestroyRef).onDestroy(() => stacks?.update((others) => others.filter((other) => other !== this)));
  }

  /** Opens a page over the one that shows. Nothing opens when the user leaves that one before. */
  push<Name extends CorePageName>(
    name: Name,
    ...given: [...params: CoreGiven<Name>, options?: CoreNavOptions]
  ): Promise<void>;
  async push(name: CorePageName, params: CorePageParams = {}, options: CoreNavOptions = {}): Promise<void> {
    if (this.pane()) {
      return this.holder!.stack.push(name, params, options);
    }
    const from = this.top();
    const page = await this.load(name, params, options);
    if (page && this.visible() && this.top() === from) {
      this.pages.update((pages) => [...pages, page]);
      this.backButton.opened();
    }
  }

  /** The same, but whoever is there already stays there. */
  pushOnce<Name extends CorePageName>(name: Name, ...params: CoreGiven<Name>): Promise<void>;
  async pushOnce(name: CorePageName, params: CorePageParams = {}): Promise<void> {
    const shown = this.top();
    const keys = Object.keys({ ...shown?.params, ...params });
    if (shown?.name !== name || keys.some((key) => shown.params[key] !== params[key])) {
      await this.push(name, params);
    }
  }

  /** Opens a page in place of those above the first one. Answers whether it opened: one asked for later comes first. */
  replace<Name extends CorePageName>(
    name: Name,
    ...given: [...params: CoreGiven<Name>, options?: CoreNavOptions]
  ): Promise<boolean>;
  async replace(name: CorePageName, params: CorePageParams = {}, options: CoreNavOptions = {}): Promise<boolean> {
    const page = await this.load(name, params, options);
    if (!page || !this.visible()) {
      return false;
    }
    this.pages.update(([first]) => [first, page]);
    this.backButton.opened();
    return true;
  }

  /**
   * The new page stands there at once: browsers do not count what fades in as shown. One whose code is here already is
   * drawn together with what is around it.
   */
  setRoot<Name extends CorePageName>(name: Name, ...params: CoreGiven<Name>): Promise<void>;
  async setRoot(name: CorePageName, params: CorePageParams = {}): Promise<void> {
    const request = ++this.requests;
    const reading = this.registry.read(name, params);
    const component = this.registry.getLoaded(name) ?? (await this.registry.load(name));
    if (request === this.requests) {
      this.pages.set([this.make(name, params, component, false, reading)]);
    }
  }

  /** Goes one page back, unless the page wants to stay. It is asked once, however often the user taps. */
  async pop(): Promise<boolean> {
    this.leaving ??= this.leaveTop().finally(() => (this.leaving = undefined));
    return this.leaving;
  }

  /** Brings one of its pages into sight. Answers false when a page above it wants to stay. */
  async show(page: CorePage): Promise<boolean> {
    await this.holder?.show();
    await this.select();
    while (this.top() !== page && (await this.pop()));
    return this.top() === page;
  }

  /** Goes back to the first page, unless one of those above it wants to stay. */
  async popToFirst(): Promise<void> {
    const first = this.earlier().at(0);
    if (!first) {
      while (await this.pop());
    } else if (await this.canLeave()) {
      this.earlier.set([]);
      await this.setRoot(first.name, first.params);
    }
  }

  /** Asks each page, the top one first, before something else takes the place of them all. */
  async canLeave(): Promise<boolean> {
    for (const page of this.pages().toReversed()) {
      if (!(await page.canLeave())) {
        return false;
      }
    }
    return true;
  }

  /** Takes the page away without asking it, for a page that has done its work. */
  async remove(page: CorePage): Promise<void> {
    const earlier = this.earlier().at(-1);
    const others = this.pages().filter((other) => other !== page);
    if (earlier && !others.length) {
      await this.setRoot(earlier.name, earlier.params);
      this.earlier.update((places) => places.slice(0, -1));
    } else {
      this.pages.set(others);
    }
  }

  /** One step back in the innermost stack that the user sees. Answers whether there was something to go back from. */
  async goBack(): Promise<boolean> {
    for (const stack of this.top()?.stacks() ?? []) {
      if (stack.active() && (await stack.goBack())) {
        return true;
      }
    }
    if (!this.canGoBack()) {
      return false;
    }
    await this.pop();
    return true;
  }

  /** The innermost stack of the page that the user sees, or of another one, panes aside. */
  innermost(page = this.top()): CoreNavController {
    const inner = page?.stacks().find((stack) => stack.active() && !stack.pane());
    return inner?.innermost() ?? this;
  }

  private async leaveTop(): Promise<boolean> {
    const page = this.top();
    if (!page || this.pages().length + this.earlier().length < 2 || !(await page.canLeave())) {
      return false;
    }
    await this.remove(page);
    return true;
  }

  private async load(
    name: CorePageName,
    params: CorePageParams,
    options: CoreNavOptions,
  ): Promise<CorePage | undefined> {
    const request = ++this.requests;
    const reading = this.registry.read(name, params);
    const component = await this.registry.load(name);
    // The page tells its user when the reading fails.
    await Promise.race([Promise.allSettled([reading]), new Promise((resolve) => setTimeout(resolve, HEAD_START))]);
    return request === this.requests
      ? this.make(name, params, component, options.animated ?? true, reading)
      : undefined;
  }

  private make(
    name: CorePageName,
    params: CorePageParams,
    component: Type<unknown>,
    animated: boolean,
    reading?: Promise<unknown>,
  ): CorePage {
    const own = { provide: CoreNavController, useFactory: () => this.handTo(page) };
    const injector = Injector.create({ providers: [own], parent: this.injector });
    const page: CorePage = new CorePage(name, params, component, animated, this, injector, reading);
    return page;
  }

  /** The stack as one of its pages gets it: work that goes on when the user has left the page opens and closes nothing. */
  private handTo(page: CorePage): CoreNavController {
    const isShown = () => untracked(page.visible);
    return Object.assign<CoreNavController, Partial<CoreNavController>>(Object.create(this), {
      push: async (...args) => (isShown() ? this.push(...args) : undefined),
      pop: async () => isShown() && this.pop(),
      replace: (...args) => this.replace(...args),
      setRoot: (...args) => this.setRoot(...args),
    });
  }
}
