import {
  Component,
  ElementRef,
  afterRenderEffect,
  computed,
  contentChildren,
  inject,
  input,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePage, type CorePageChoices } from '@core/navigation/page';
import { CoreScreens } from '@core/services/screens.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { IonBadge } from '@ionic/angular/ion-badge';
import { focusNeighbour } from './focus-neighbour';
import { CoreTabBar, CoreTabComponent } from './tab';

/** The part of the row that an arrow moves on. */
const STEP = 0.9;

/**
 * A row of titles above the content of the selected tab:
 *
 *     <core-tabs>
 *       <core-tab [title]="'core.courses.mycourses' | translate"><ng-template>…</ng-template></core-tab>
 *     </core-tabs>
 */
@Component({
  selector: 'core-tabs',
  imports: [CoreIconComponent, CoreLoadingComponent, CoreTranslatePipe, IonBadge],
  providers: [{ provide: CoreTabBar, useExisting: CoreTabsComponent }],
  templateUrl: './tabs.html',
  styleUrl: './tabs.scss',
  host: { '[class.scrolls-with-page]': 'scrollsWithPage()' },
})
export class CoreTabsComponent extends CoreTabBar {
  /** The tab to select first, hidden ones counted. */
  readonly selectedIndex = input(0);
  readonly hideUntil = input<unknown>(true);
  /** Whether the page scrolls the bar and the tabs; else each tab scrolls by itself. */
  readonly parentScrollable = input<unknown>(false);

  private readonly screens = inject(CoreScreens);
  private readonly utils = inject(CoreUtilsProvider);
  private readonly choice = signal<CoreTabComponent | undefined>(undefined);
  private readonly row = viewChild<ElementRef<HTMLElement>>('row');

  protected readonly focusNeighbour = focusNeighbour;
  protected readonly tabs = contentChildren(CoreTabComponent);
  protected readonly loaded = computed(() => this.utils.isTrueOrOne(this.hideUntil()));
  protected readonly titles = computed(() => this.tabs().filter((tab) => tab.show()));
  protected readonly showPrevButton = signal(false);
  protected readonly showNextButton = signal(false);

  override readonly selectedTab = this.choice.asReadonly();
  override readonly isBarShown = computed(() => this.loaded() && this.tabs().length > 1);
  override readonly scrollsWithPage = computed(() => this.utils.isTrueOrOne(this.parentScrollable()));
  /** Where the selected tab stands, hidden ones counted; -1 before the first selection. */
  readonly selected = computed(() => this.tabs().findIndex((tab) => tab === this.choice()));
  /** The page remembers its tabs over a reload. Those within a tab begin anew. */
  private readonly chosen: CorePageChoices;
  /** Where the tab stands that was selected before a reload, until it is here: that of a plug-in may come late. */
  private awaited?: number;

  constructor() {
    super();
    const page = inject(CorePage, { optional: true });
    const outer = inject(CoreTabComponent, { optional: true });
    this.chosen = (!outer && page?.chosen) || {};
    this.awaited = this.chosen.tab;
    afterRenderEffect(() => this.keepSelection());
    afterRenderEffect((onCleanup) => {
      const row = this.row()?.nativeElement;
      const place = this.titles().findIndex((tab) => tab === this.choice());
      if (row) {
        const observer = new ResizeObserver(() => this.showTitle(place));
        [row, ...row.children].forEach((element) => observer.observe(element));
        onCleanup(() => observer.disconnect());
      }
    });
  }

  /** Selects the tab that stands there, hidden ones counted. */
  selectTab(index: number): void {
    this.awaited = undefined;
    this.screens.open();
    this.select(this.tabs()[index]);
  }

  slidePrev(): void {
    this.slide(-STEP);
  }

  slideNext(): void {
    this.slide(STEP);
  }

  protected slideChanged(): void {
    const { scrollLeft, clientWidth, scrollWidth } = this.row()!.nativeElement;
    // Negative where one reads from right to left.
    const distance = Math.abs(scrollLeft);
    this.showPrevButton.set(distance > 1);
    this.showNextButton.set(distance + clientWidth < scrollWidth - 1);
  }

  private slide(part: number): void {
    const row = this.row()!.nativeElement;
    row.scrollBy({ left: (row.matches(':dir(rtl)') ? -part : part) * row.clientWidth });
  }

  /** Moves the row only, and not the page around it. */
  private showTitle(place: number): void {
    const row = this.row()!.nativeElement;
    const title = row.children[place];
    if (title instanceof HTMLElement) {
      row.scrollLeft = title.offsetLeft - (row.clientWidth - title.offsetWidth) / 2;
    }
    this.slideChanged();
  }

  private select(tab?: CoreTabComponent): void {
    if (tab?.show() && tab !== this.choice()) {
      this.choice.set(tab);
      tab.ionSelect.emit();
    }
  }

  /** Selects the first tab, and another one when the selected one goes. New tabs have their inputs after rendering. */
  private keepSelection(): void {
    const tabs = this.tabs();
    const index = this.selected();
    const hasCome = !!tabs[this.awaited ?? -1]?.show();
    if (index >= 0 && tabs[index].show() && !hasCome) {
      this.chosen.tab = this.awaited ?? index;
    } else if (this.loaded()) {
      const from = this.chosen.tab ?? this.selectedIndex();
      const next = tabs.slice(from).find((tab) => tab.show()) ?? tabs.findLast((tab) => tab.show());
      this.awaited = hasCome ? undefined : this.awaited;
      untracked(() => this.select(next));
    }
  }
}
