import { Component, ElementRef, computed, inject, input, signal, viewChild } from '@angular/core';
import { CoreNoteComponent } from '@core/components/note/note';
import { COMING_PICTURE } from '@core/directives/external-content.service';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { getPictureSize } from '@core/services/picture-size';
import type { PicturePoint } from './drag-html';

/**
 * The picture of a question, with its content laid over it. What stands there is placed in parts of the picture's width
 * and height, so that it stays on its spot however large the picture is shown.
 */
@Component({
  selector: 'addon-qtype-picture',
  imports: [CoreFormatTextDirective, CoreNoteComponent, CoreTranslatePipe],
  template: `
    <core-format-text
      [isQuestion]="true"
      [adaptImg]="false"
      [text]="picture()"
      [component]="component()"
      [componentId]="componentId()"
      (afterRender)="frame()"
    />
    <div #layer class="addon-qtype-picture-layer" [hidden]="!size()"><ng-content /></div>
    @if (isMissing()) {
      <core-note kind="warning">{{ 'core.question.errorpicture' | translate }}</core-note>
    } @else if (isExceeded()) {
      <core-note kind="warning">{{ 'core.question.erroroutsidepicture' | translate }}</core-note>
    }
  `,
})
export class AddonQtypePictureComponent {
  readonly markup = input.required<string>();
  /** All that is placed on the picture. */
  readonly points = input.required<readonly PicturePoint[]>();
  readonly component = input<string>();
  readonly componentId = input<number>();

  /** Places and items are drawn anew over it. */
  protected readonly picture = computed(() => this.domUtils.removeElementFromHtml(this.markup(), '.drag, .drop'));
  /** In its own pixels; nothing until the picture is there. */
  protected readonly size = signal<{ width: number; height: number } | undefined>(undefined);
  protected readonly isMissing = signal(false);
  protected readonly isExceeded = computed(() => this.points().some((point) => this.isOutside(point)));

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
  private readonly layer = viewChild.required<ElementRef<HTMLElement>>('layer');
  private image?: HTMLImageElement;

  /** Where the point is now, as a style. What lies outside shows at the edge. */
  place({ x, y }: PicturePoint): { left: string; top: string } {
    const { width, height } = this.size() ?? { width: 1, height: 1 };
    return { left: `${limit((100 * x) / width, 100)}%`, top: `${limit((100 * y) / height, 100)}%` };
  }

  /** Near the lower edge, where there is no room below the point. */
  isLow({ y }: PicturePoint): boolean {
    return y > 0.8 * (this.size()?.height ?? Infinity);
  }

  /** The point of the picture that lies there in the window, if any does. */
  find(x: number, y: number): PicturePoint | undefined {
    const size = this.size();
    const shown = this.layer().nativeElement.getBoundingClientRect();
    if (!size || !shown.width) {
      return undefined;
    }
    const point = {
      x: Math.round(((x - shown.left) / shown.width) * size.width),
      y: Math.round(((y - shown.top) / shown.height) * size.height),
    };
    return this.isOutside(point) ? undefined : point;
  }

  /** The nearest point of the picture. */
  keepInside({ x, y }: PicturePoint): PicturePoint {
    const { width, height } = this.size()!;
    return { x: limit(x, width), y: limit(y, height) };
  }

  getMiddle(): PicturePoint {
    const { width, height } = this.size()!;
    return { x: Math.round(width / 2), y: Math.round(height / 2) };
  }

  /** Lays the content over the picture, now that its markup is on the page. */
  protected frame(): void {
    const image = this.host.querySelector('img') ?? undefined;
    this.image = image;
    if (image) {
      const frame = Object.assign(document.createElement('span'), { className: 'addon-qtype-picture-frame' });
      image.replaceWith(frame);
      frame.append(image, this.layer().nativeElement);
      image.addEventListener('load', () => this.measure());
      image.addEventListener('error', () => this.measure());
    }
    this.measure();
  }

  private measure(): void {
    const size = this.image && getPictureSize(this.image);
    this.size.set(size?.width && size.height ? size : undefined);
    this.isMissing.set(!size?.width && !this.image?.classList.contains(COMING_PICTURE));
  }

  private isOutside({ x, y }: PicturePoint): boolean {
    const size = this.size();
    return size !== undefined && !(x >= 0 && x <= size.width && y >= 0 && y <= size.height);
  }
}

function limit(value: number, highest: number): number {
  // What is no number shows at the beginning.
  return Math.min(Math.max(value || 0, 0), highest);
}
