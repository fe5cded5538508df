import { NgTemplateOutlet } from '@angular/common';
import {
  Component,
  Signal,
  TemplateRef,
  booleanAttribute,
  computed,
  contentChild,
  inject,
  input,
  linkedSignal,
  output,
} from '@angular/core';

/** What a tab knows of the bar that it belongs to. */
export abstract class CoreTabBar {
  abstract readonly selectedTab: Signal<CoreTabComponent | undefined>;
  /** Whether the titles are on the screen. */
  abstract readonly isBarShown: Signal<boolean>;
  /** Whether the tabs are as high as their content. */
  abstract readonly scrollsWithPage: Signal<boolean>;
}

let lastId = 0;

/**
 * One tab of `core-tabs`. Its content is a template, which is drawn when the tab is first selected and then kept.
 * Components in it get the tab by injection, and `shown` tells them whether the user sees it.
 */
@Component({
  selector: 'core-tab',
  imports: [NgTemplateOutlet],
  template: `
    @if (opened()) {
      <ng-container *ngTemplateOutlet="content()" />
    }
  `,
  styles: `
    :host {
      display: block;
    }
    :host(.scrolls) {
      height: 100%;
      overflow-y: auto;
    }
    :host([hidden]) {
      display: none;
    }
  `,
  host: {
    '[id]': 'id',
    '[attr.role]': "bar.isBarShown() ? 'tabpanel' : null",
    '[class.scrolls]': '!bar.scrollsWithPage()',
    '[hidden]': '!selected()',
  },
})
export class CoreTabComponent {
  readonly title = input('');
  readonly icon = input('');
  readonly badge = input<string | number>();
  readonly badgeStyle = input('');
  /** Whether the bar has a title for the tab. */
  readonly show = input(true, { transform: booleanAttribute });
  /** The tab was selected, also when it is the first one. */
  readonly ionSelect = output<void>();

  readonly id = `core-tab-${++lastId}`;

  protected readonly bar = inject(CoreTabBar);
  private readonly outer = inject(CoreTabComponent, { optional: true, skipSelf: true });
  protected readonly content = contentChild.required(TemplateRef);
  protected readonly selected = computed(() => this.bar.selectedTab() === this);
  protected readonly opened = linkedSignal<boolean, boolean>({
    source: this.selected,
    computation: (selected, previous) => selected || (previous?.value ?? false),
  });

  /** Whether the tab is selected; when it lies within another tab, that one too. */
  readonly shown = computed((): boolean => this.selected() && (this.outer?.shown() ?? true));
}
