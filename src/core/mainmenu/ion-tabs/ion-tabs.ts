import {
  Component,
  afterRenderEffect,
  computed,
  contentChildren,
  effect,
  inject,
  input,
  linkedSignal,
  signal,
  viewChild,
} from '@angular/core';
import { action } from '@core/services/action';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { CoreIconComponent } from '@core/components/icon';
import { focusNeighbour } from '@core/components/tabs/focus-neighbour';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import type { CoreEarlierPage } from '@core/navigation/nav-controller';
import type { CorePageParams } from '@core/navigation/page-registry';
import { CorePageStack } from '@core/navigation/page-stack';
import type { CorePageName } from '@core/navigation/pages';
import { CoreKeyboard } from '@core/services/keyboard.service';

/** The bar at the bottom, and the pages of the selected tab above it. */
@Component({
  selector: 'core-ion-tabs',
  imports: [CoreIconComponent, CoreTranslatePipe, IonSpinner],
  templateUrl: './ion-tabs.html',
  styleUrl: './ion-tabs.scss',
})
export class CoreIonTabsComponent {
  /** The tab to select first, hidden ones counted. */
  readonly selectedIndex = input(0);
  /** Whether the list of tabs is known. The first one is selected then. */
  readonly loaded = input(false);

  readonly selected = signal<CoreIonTabComponent | undefined>(undefined);

  private readonly tabs = contentChildren(CoreIonTabComponent);
  private readonly keyboard = inject(CoreKeyboard);
  /** Where the selected tab stands. The one that takes its place follows it when it goes. */
  private place = 0;

  protected readonly focusNeighbour = focusNeighbour;
  protected readonly buttons = computed(() => this.tabs().filter((tab) => tab.show()));
  /** The one button that the Tab key reaches; the arrow keys lead to the others. */
  protected readonly reachable = computed(
    () => this.buttons().find((tab) => tab === this.selected()) ?? this.buttons()[0],
  );
  /** A single tab leaves nothing to choose. A hidden one counts, since the button leads away from it. */
  protected readonly showBar = computed(() => !this.keyboard.isOpen() && (!this.loaded() || this.tabs().length > 1));

  constructor() {
    afterRenderEffect(() => this.keepSelection());
  }

  /** The selected tab goes back to its first page instead. */
  readonly select = action(async (tab: CoreIonTabComponent) => {
    if (tab === this.selected()) {
      await tab.goToFirstPage();
    } else {
      this.selected.set(tab);
    }
  });

  /** Runs after rendering, when new tabs have their inputs. */
  private keepSelection(): void {
    const tabs = this.tabs();
    const selected = this.selected();
    if (!this.loaded()) {
      return;
    }
    if (!selected) {
      this.selected.set(tabs[this.selectedIndex()]);
    } else if (!tabs.includes(selected)) {
      this.selected.set(tabs.slice(this.place).find((tab) => tab.show()) ?? tabs.at(-1));
    } else {
      this.place = tabs.indexOf(selected);
    }
  }
}

/** A tab with its own stack of pages, made when the tab is first shown and then kept. */
@Component({
  selector: 'core-ion-tab',
  imports: [CorePageStack],
  template: `
    @if (opened()) {
      <core-page-stack [root]="root()" [rootParams]="rootParams()" [earlier]="earlier()" />
    }
  `,
  styles: `
    :host {
      position: absolute;
      inset: 0;
    }
    :host([inert]) {
      visibility: hidden;
    }
  `,
  host: { '[attr.inert]': "selected() ? null : ''" },
})
export class CoreIonTabComponent {
  /** Navigation name of the first page. */
  readonly root = input.required<CorePageName>();
  readonly rootParams = input<CorePageParams>();
  readonly earlier = input<readonly CoreEarlierPage[]>([]);
  readonly tabTitle = input('');
  readonly tabIcon = input('');
  readonly tabBadge = input('');
  /** Whether the bar has a button for the tab. */
  readonly show = input(true);

  private readonly bar = inject(CoreIonTabsComponent);
  private readonly stack = viewChild(CorePageStack);

  protected readonly selected = computed(() => this.bar.selected() === this);
  protected readonly opened = linkedSignal<boolean, boolean>({
    source: this.selected,
    computation: (selected, previous) => selected || (previous?.value ?? false),
  });

  constructor() {
    effect(() => this.stack()?.nav.active.set(this.selected()));
    effect(() => {
      const nav = this.stack()?.nav;
      if (nav) {
        nav.select = () => this.bar.selected.set(this);
      }
    });
  }

  async goToFirstPage(): Promise<void> {
    await this.stack()?.nav.popToFirst();
  }
}
