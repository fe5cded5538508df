import { Directive, ElementRef, type OnInit, effect, inject, input } from '@angular/core';
import { isLocalFile } from '@platform/files/local-address';
import { CoreExternalContent } from './external-content.service';
import { TextDrawings } from './heavy-pictures.service';
import { isEmbedded } from './light-picture';

/** Lets an element show a file of the site from this device, or from the site while it is not here yet. */
@Directive({ selector: '[core-external-content]', host: { '(error)': 'showFallback()' } })
export class CoreExternalContentDirective implements OnInit {
  readonly src = input<string>();
  /** Of a link. */
  readonly href = input<string>();
  /** Of a video. */
  readonly poster = input<string>();
  /** Shown when there is no picture, or when it cannot be loaded. */
  readonly fallback = input('assets/img/user-avatar.png');
  readonly siteId = input<string>();
  /** The feature and the item to which the file belongs. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();

  private readonly element = inject<ElementRef<Element>>(ElementRef).nativeElement;
  private readonly content = inject(CoreExternalContent);

  constructor() {
    effect((onCleanup) => {
      let isWanted = true;
      onCleanup(() => (isWanted = false));
      for (const attribute of ['src', 'href', 'poster'] as const) {
        const address = this[attribute]();
        if (address) {
          void this.show(attribute, address, () => isWanted);
        }
      }
      if (!this.src()) {
        this.showFallback();
      }
    });
  }

  ngOnInit(): void {
    // Screen readers would say the name twice: the words of a row name its picture, too.
    if (this.element.matches('.core-row > img')) {
      this.element.setAttribute('aria-hidden', 'true');
    }
  }

  private async show(attribute: 'src' | 'href' | 'poster', address: string, isWanted: () => boolean): Promise<void> {
    const component = this.component();
    // The site makes the pictures of people and courses, which belong to no item.
    const isAnybodys = !!component || isLocalFile(address) || isEmbedded(address);
    const drawings = isAnybodys ? new TextDrawings() : undefined;
    const owner = { siteId: this.siteId(), component, componentId: this.componentId(), drawings };
    const isShown = await this.content.handleExternalContent(this.element, attribute, address, owner, isWanted);
    if (!isShown && isWanted()) {
      this.element.setAttribute(attribute, address);
    }
  }

  protected showFallback(): void {
    const fallback = this.fallback();
    if (this.element.tagName === 'IMG' && fallback && this.element.getAttribute('src') !== fallback) {
      this.element.setAttribute('src', fallback);
    }
  }
}
