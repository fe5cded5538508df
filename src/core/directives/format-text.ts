import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  ViewEncapsulation,
  afterNextRender,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { Markup } from '@contract/common';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { LETTERS } from '@core/lang/locales';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CorePaper } from '@core/services/paper.service';
import { CoreTaps } from '@core/services/taps.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { breakWords } from './break-words';
import { findLetter } from './find-letter';
import { layOutInParts } from './lay-out-in-parts';
import { CoreMarkup } from './markup.service';
import type { CoreTextContents, CoreTextPicture } from './text-contents.service';

/** In a long text a tap on them opens the whole text over the screen, where they can be used. */
const CONTROLS = 'audio, button, input, select, textarea, video';

/** In pixels, unless the user has set another one. */
const TEXT_SIZE = 16;

/** Shows text that comes from a site: HTML, or with `clean` its plain text. */
@Component({
  selector: 'core-format-text',
  imports: [CoreTranslatePipe],
  template: `
    <div #content dir="auto"></div>
    @if (isShortened()) {
      <button type="button" class="core-show-more">{{ 'core.showmore' | translate }}</button>
    }
  `,
  styleUrl: './format-text.scss',
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.opacity-hide]': '!isRendered()',
    '[class.core-single-line]': 'isSingleLine()',
    '[class.core-plain]': 'isPlain()',
    '[class.core-text-formatted]': 'isLong()',
    '[class.core-shortened]': 'isShortened()',
    '[class.core-expand-in-fullview]': 'isLong() && opensInFull()',
    '[style.max-height.px]': 'isShortened() ? limit() : null',
    '(click)': 'tap($event)',
    '(focusin)': 'showFocused($event)',
  },
})
export class CoreFormatTextDirective {
  readonly text = input<Markup | null>();
  /** The site whose files the text shows; by default the current one. */
  readonly siteId = input<string>();
  /** The feature and the item that keep these files. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** Whether pictures that are wider than the page open full screen. */
  readonly adaptImg = input<unknown>(true);
  readonly clean = input<unknown>(false);
  readonly singleLine = input<unknown>(false);
  /** The learner answers in the text: its form controls stay. */
  readonly isQuestion = input(false);
  /** In pixels at the usual text size. A higher text is shortened, and a tap unfolds it. */
  readonly maxHeight = input<number | string>(0);
  /** A tap on a shortened text shows it over the whole screen instead, under this title. */
  readonly fullOnClick = input<unknown>(false);
  readonly fullTitle = input<string>();
  /** The text, or the lack of one, is on the screen. */
  readonly afterRender = output<void>();

  protected readonly isRendered = signal(false);
  protected readonly isSingleLine = computed(() => this.utils.isTrueOrOne(this.singleLine()));
  protected readonly isPlain = computed(() => this.utils.isTrueOrOne(this.clean()));
  protected readonly opensInFull = computed(() => this.utils.isTrueOrOne(this.fullOnClick()));
  protected readonly limit = computed(() => Number(this.maxHeight()) * this.textScale());
  protected readonly isLong = computed(() => this.limit() > 0 && this.height() > this.limit());
  protected readonly isShortened = computed(() => this.isLong() && !this.isUnfolded());

  private readonly height = signal(0);
  /** Whoever has set larger texts gets as many lines. */
  private readonly textScale = signal(1);
  private readonly isUnfolded = signal(false);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly injector = inject(Injector);
  private readonly lang = inject(CoreLangProvider);
  private readonly linkOpener = inject(CoreLinkOpener);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreFormatTextDirective');
  private readonly markup = inject(CoreMarkup);
  private readonly navCtrl = inject(CoreNavController, { optional: true }) ?? undefined;
  private readonly paper = inject(CorePaper);
  private readonly taps = inject(CoreTaps);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);
  /** Missing until a text with markup has come. */
  private contents?: CoreTextContents;
  /** Missing while nothing depends on the size: pages show hundreds of names. */
  private observer?: ResizeObserver;

  private readonly showPicture = action(({ address, title }: CoreTextPicture) =>
    this.domUtils.viewImage(address, title, this.component(), this.componentId()),
  );
  private readonly showInFull = action(() => {
    const title = this.fullTitle() || this.lang.instant('core.description');
    return this.textUtils.expandText(title, this.text()!.trim(), this.component(), this.componentId());
  });

  constructor() {
    effect((onCleanup) => {
      const text = this.text()?.trim() ?? '';
      let isWanted = true;
      onCleanup(() => (isWanted = false));
      untracked(() => void this.formatAndRenderContents(text, () => isWanted));
    });
    effect(() => {
      if (Number(this.maxHeight()) && untracked(this.isRendered)) {
        this.watchSize();
      }
    });
    inject(DestroyRef).onDestroy(() => this.observer?.disconnect());
  }

  protected tap(event: Event): void {
    const target = event.target as Element;
    const picture = this.contents?.getPicture(target);
    const link = target.closest(':any-link');
    if (picture) {
      this.consume(event);
      void this.showPicture(picture);
    } else if (!this.isShortened() && this.contents?.openFrame(target)) {
      this.consume(event);
    } else if (link && this.content().nativeElement.contains(link)) {
      // It may lead to the hidden part.
      this.isUnfolded.update((isUnfolded) => isUnfolded || !!link.getAttribute('href')?.startsWith('#'));
      this.linkOpener.follow(link, event, { capture: true, autoLogin: true, navCtrl: this.navCtrl });
    } else if (target.closest('summary')) {
      this.taps.lead(this.host);
    } else if (this.isLong() && !event.defaultPrevented && !isSelecting()) {
      this.consume(event);
      this.elementClicked(target);
    }
  }

  /** What the keyboard reaches in the hidden part of a text must be seen. */
  protected showFocused({ target }: Event): void {
    const element = target as Element;
    if (this.isShortened() && this.content().nativeElement.contains(element) && element.matches(':focus-visible')) {
      this.isUnfolded.set(true);
    }
  }

  private consume(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.taps.lead(this.host);
  }

  private elementClicked(target: Element): void {
    const isControl = this.content().nativeElement.contains(target.closest(CONTROLS));
    if (isControl || this.opensInFull()) {
      void this.showInFull();
      return;
    }
    this.isUnfolded.update((isUnfolded) => !isUnfolded);
    // Whoever folds a text at its end finds its beginning, not what stood far below it.
    afterNextRender(() => this.host.scrollIntoView({ block: 'nearest' }), { injector: this.injector });
  }

  /** A rendering that is no longer wanted, because there is a newer text, leaves no trace. */
  private async formatAndRenderContents(text: string, isWanted: () => boolean): Promise<void> {
    if (this.paper.isPrinting()) {
      // On paper its words are better than nothing.
      this.content().nativeElement.replaceChildren(...writeLines(this.textUtils.cleanTags(text)));
    }
    let formatted: Node | string;
    try {
      formatted = await this.formatContents(text);
    } catch (error) {
      if (isWanted()) {
        this.logger.error('The text is shown without its markup', error);
      }
      formatted = this.textUtils.cleanTags(text);
    }
    if (isWanted()) {
      this.render(formatted);
    }
  }

  private async formatContents(text: string): Promise<Node | string> {
    if (this.isPlain()) {
      return this.textUtils.formatText(text, true, this.isSingleLine());
    }
    const contents = await this.textUtils.formatContents(text, this.isSingleLine(), this.isQuestion());
    if (contents.childElementCount) {
      this.contents = await this.markup.loadContents();
      const owner = { siteId: this.siteId(), component: this.component(), componentId: this.componentId() };
      await this.contents.treat(contents, owner, this.utils.isTrueOrOne(this.adaptImg()));
    }
    return contents;
  }

  private render(formatted: Node | string): void {
    const content = this.content().nativeElement;
    // With it, the browser looks through the whole text for each part that comes.
    content.removeAttribute('dir');
    content.replaceChildren(formatted);
    layOutInParts(content);
    breakWords(content);
    // "auto" would pass over the letters of all parts that have a direction of their own.
    content.dir = LETTERS.rtl.test(findLetter(content)) ? 'rtl' : 'ltr';
    this.contents?.startMedia(content);
    if (Number(this.maxHeight()) || content.querySelector('img, math, pre, table')) {
      this.watchSize();
    } else {
      this.isRendered.set(true);
    }
    this.afterRender.emit();
  }

  /**
   * It changes when pictures and fonts arrive, when the screen is turned, and when a hidden text is shown. A table may then
   * become too wide while the text around it stays as it is. The browser tells it first when it has laid the page out:
   * whoever asks before makes it do so for each text anew.
   */
  private watchSize(): void {
    const content = this.content().nativeElement;
    this.observer ??= new ResizeObserver(() => this.measure());
    this.observer.disconnect();
    [content, ...content.querySelectorAll('table')].forEach((element) => this.observer!.observe(element));
  }

  private measure(): void {
    const content = this.content().nativeElement;
    this.contents?.fit(content);
    this.textScale.set(
      (Number.parseFloat(getComputedStyle(document.documentElement).fontSize) || TEXT_SIZE) / TEXT_SIZE,
    );
    // A text that cannot be measured yet counts as long.
    this.height.set(content.scrollHeight || (content.innerHTML ? Infinity : 0));
    this.isRendered.set(true);
  }
}

function writeLines(text: string): HTMLElement[] {
  return text.split('\n').map((line) => Object.assign(document.createElement('div'), { textContent: line }));
}

/** The end of a selection counts as a click, too. */
function isSelecting(): boolean {
  return document.getSelection()?.type === 'Range';
}
