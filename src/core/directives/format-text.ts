import {
  Component,
  ElementRef,
  ViewEncapsulation,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreNavController } from '@core/navigation/nav-controller';
import { CoreLinkOpener } from '@core/services/link-opener.service';
import { CoreLoggerProvider } from '@core/services/logger.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';

const MEDIA = 'audio, img, source, track, video';
/** They have something of their own to do when they are tapped. */
const CONTROLS = 'audio, video, summary';

/** Shows text that comes from a site: HTML, or with `clean` its plain text. */
@Component({
  selector: 'core-format-text',
  imports: [CoreTranslatePipe],
  template: `
    <div #content></div>
    @if (isShortened()) {
      <button type="button" class="core-show-more">{{ 'core.showmore' | translate }}</button>
    }
  `,
  styleUrl: './format-text.scss',
  encapsulation: ViewEncapsulation.None,
  host: {
    '[class.opacity-hide]': '!isRendered()',
    '[class.core-single-line]': 'isSingleLine()',
    '[class.core-text-formatted]': 'isLong()',
    '[class.core-shortened]': 'isShortened()',
    '[style.max-height.px]': 'isShortened() ? maxHeight() : null',
    '(click)': 'tap($event)',
  },
})
export class CoreFormatTextDirective {
  readonly text = input<string | null>();
  /** The site whose files the text shows; by default the current one. */
  readonly siteId = input<string>();
  readonly clean = input<unknown>(false);
  readonly singleLine = input<unknown>(false);
  /** In pixels. A higher text is shortened, and a tap unfolds it. */
  readonly maxHeight = input<number | string>(0);
  /** The text, or the lack of one, is on the screen. */
  readonly afterRender = output<void>();

  protected readonly isRendered = signal(false);
  protected readonly isSingleLine = computed(() => this.utils.isTrueOrOne(this.singleLine()));
  protected readonly isLong = signal(false);
  protected readonly isShortened = computed(() => this.isLong() && !this.isUnfolded());

  private readonly isUnfolded = signal(false);
  private readonly content = viewChild.required<ElementRef<HTMLElement>>('content');
  private readonly linkOpener = inject(CoreLinkOpener);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreFormatTextDirective');
  private readonly navCtrl = inject(CoreNavController, { optional: true }) ?? undefined;
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly utils = inject(CoreUtilsProvider);

  constructor() {
    effect((onCleanup) => {
      const text = this.text()?.trim() ?? '';
      let isWanted = true;
      onCleanup(() => (isWanted = false));
      untracked(() => void this.formatAndRenderContents(text, () => isWanted));
    });
    effect((onCleanup) => {
      if (Number(this.maxHeight())) {
        // The height changes when pictures arrive, when the screen is turned, and when a hidden text is shown.
        const observer = new ResizeObserver(() => this.calculateHeight());
        observer.observe(this.content().nativeElement);
        onCleanup(() => observer.disconnect());
      }
    });
  }

  protected tap(event: Event): void {
    const target = event.target as Element;
    const link = target.closest(':any-link');
    if (link && this.content().nativeElement.contains(link)) {
      this.linkOpener.follow(link, event, { capture: true, autoLogin: true, navCtrl: this.navCtrl });
    } else if (this.isLong() && !event.defaultPrevented && !target.closest(CONTROLS)) {
      event.preventDefault();
      event.stopPropagation();
      this.isUnfolded.update((isUnfolded) => !isUnfolded);
    }
  }

  /** A rendering that is no longer wanted, because there is a newer text, leaves no trace. */
  private async formatAndRenderContents(text: string, isWanted: () => boolean): Promise<void> {
    const formatted = text ? await this.formatContents(text) : '';
    if (isWanted()) {
      this.content().nativeElement.replaceChildren(formatted);
      this.calculateHeight();
      this.isRendered.set(true);
      this.afterRender.emit();
    }
  }

  private async formatContents(text: string): Promise<Node | string> {
    const clean = this.utils.isTrueOrOne(this.clean());
    try {
      const formatted = await this.textUtils.formatText(text, clean, this.isSingleLine());
      return clean ? formatted : await this.treatContents(formatted);
    } catch (error) {
      this.logger.error('The text is shown without its markup', error);
      return this.textUtils.cleanTags(text);
    }
  }

  /** Nothing in a template's content is loaded before it comes into the page. */
  private async treatContents(html: string): Promise<Node> {
    const { content } = Object.assign(document.createElement('template'), { innerHTML: html });
    const media = content.querySelectorAll(MEDIA);
    const site = media.length ? await this.sites.getSite(this.siteId()).catch(() => undefined) : undefined;
    for (const element of media) {
      for (const attribute of ['src', 'poster']) {
        const address = element.getAttribute(attribute);
        if (site && address) {
          element.setAttribute(attribute, site.fixPluginfileURL(address));
        }
      }
    }
    return content;
  }

  /** A text that cannot be measured yet counts as long. */
  private calculateHeight(): void {
    const maxHeight = Number(this.maxHeight());
    const height = this.content().nativeElement.scrollHeight;
    this.isLong.set(maxHeight > 0 && (!height || height > maxHeight));
  }
}
