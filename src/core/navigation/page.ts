import {
  DestroyRef,
  Injector,
  Signal,
  Type,
  computed,
  effect,
  inject,
  reflectComponentType,
  signal,
  untracked,
} from '@angular/core';
import type { CoreHeaderPart } from './header-parts';
import type { CoreEarlierPage, CoreNavController } from './nav-controller';
import type { CorePageParams } from './page-registry';
import type { CorePageName } from './pages';

export type CoreLeaveCheck = () => boolean | Promise<boolean>;

/** What the user has chosen in a page. After a reload it comes back among the parameters, as "chosen". */
export interface CorePageChoices {
  /** Where the selected tab stands. */
  tab?: number;
  /** What is to open beside the list. */
  details?: CoreEarlierPage;
}

let lastId = 0;

/** An opened page. The page's own components get it by injection. */
export class CorePage {
  readonly id = ++lastId;
  readonly injector: Injector;
  readonly inputs: CorePageParams;
  readonly visible: Signal<boolean>;
  /** Page stacks inside this page, such as those of its tabs. */
  readonly stacks = signal<readonly CoreNavController[]>([]);
  readonly headerParts = signal<readonly CoreHeaderPart[]>([]);
  readonly params: CorePageParams;
  readonly chosen: CorePageChoices;
  private readonly leaveChecks: CoreLeaveCheck[] = [];
  private leaving?: Promise<boolean>;

  constructor(
    readonly name: CorePageName,
    { chosen, ...params }: CorePageParams & { readonly chosen?: CorePageChoices },
    readonly component: Type<unknown>,
    readonly animated: boolean,
    readonly stack: CoreNavController,
    parent: Injector,
    private reading?: Promise<unknown>,
  ) {
    this.params = params;
    this.chosen = { ...chosen };
    this.inputs = knownInputs(component, params);
    this.injector = Injector.create({ providers: [{ provide: CorePage, useValue: this }], parent });
    this.visible = computed(() => stack.visible() && stack.top() === this);
  }

  /** Each form of the page asks here whether it may be left, for instance because something typed would be lost. */
  checkBeforeLeaving(check: CoreLeaveCheck): void {
    this.leaveChecks.push(check);
  }

  /** Hands over, once, what `readings` of the feature began to read with the tap. */
  takeReading<Answer>(): Promise<Answer> | undefined {
    const reading = this.reading as Promise<Answer> | undefined;
    this.reading = undefined;
    return reading;
  }

  /** What the page has found out since it opened, and opens with again after a reload. */
  keepParams(params: CorePageParams): void {
    Object.assign(this.params, params);
  }

  /** Brings the page into sight, in whichever tab it stands. Answers false when a page above it wants to stay. */
  show(): Promise<boolean> {
    return this.stack.show(this);
  }

  /** For a page that would show what another one holds already. */
  async giveWayTo(other: CorePage): Promise<void> {
    await other.show();
    await this.stack.remove(this);
  }

  /** Asks once, however many ways the user takes at the same time. */
  canLeave(): Promise<boolean> {
    return (this.leaving ??= this.askBeforeLeaving().finally(() => (this.leaving = undefined)));
  }

  private async askBeforeLeaving(): Promise<boolean> {
    for (const stack of this.stacks()) {
      if (!(await stack.canLeave())) {
        return false;
      }
    }
    for (const check of this.leaveChecks) {
      if (!(await check())) {
        return false;
      }
    }
    return true;
  }
}

/** Runs `enter` each time the user comes to the page of the calling component, and `leave` each time it is left. */
export function whenPageShows(enter: () => void, leave: () => void = () => {}): void {
  const page = inject(CorePage);
  let shown = false;
  const change = (visible: boolean) => {
    if (visible !== shown) {
      shown = visible;
      (visible ? enter : leave)();
    }
  };
  effect(() => {
    const visible = page.visible();
    untracked(() => change(visible));
  });
  inject(DestroyRef).onDestroy(() => change(false));
}

/** Parameters that the page has no input for are dropped: callers hand on what they know. */
function knownInputs(component: Type<unknown>, params: CorePageParams): CorePageParams {
  const names = new Set(reflectComponentType(component)?.inputs.map(({ templateName }) => templateName));
  return Object.fromEntries(Object.entries(params).filter(([name, value]) => names.has(name) && value !== undefined));
}
