import { Injectable, inject } from '@angular/core';
import { CoreFrameFocus } from '@core/components/iframe/frame-focus.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { nameFrame, releaseFrame } from '@core/services/held-frames';

/** What an embedded page may do. It may not lead the app itself to another address. */
const FRAME_RIGHTS =
  'allow-forms allow-popups allow-popups-to-escape-sandbox allow-presentation allow-same-origin allow-scripts';

const OPENER = 'core-frame-opener';
/** Of a frame that names no height, or a part of one: films fill a box whose shape the text gives by other means. */
const FILM = '16 / 9';

/**
 * Frames in texts, such as films of other sites. Anybody who writes can put one into a post, and its page could take what
 * is typed in the app. So it loads after a tap only, and one that takes the focus from a field makes room for its link.
 */
@Injectable({ providedIn: 'root' })
export class CoreTextFrames {
  private readonly focus = inject(CoreFrameFocus);
  private readonly lang = inject(CoreLangProvider);
  /** By the buttons that load them. */
  private readonly frames = new WeakMap<Element, HTMLIFrameElement>();

  /** Puts a button in its place, in a box of its size. */
  hold(frame: HTMLIFrameElement): void {
    const box = createElement('span', 'core-text-frame');
    const button = Object.assign(createElement('button', OPENER), { type: 'button' });
    const name = nameFrame(frame);
    const { host } = new URL(frame.src);
    button.append(createElement('strong', '', name));
    if (name !== host) {
      button.append(createElement('small', '', host));
    }
    button.append(createElement('span', '', this.lang.instant('core.show')));
    this.frames.set(button, frame);
    takeSize(box, frame);
    frame.replaceWith(box);
    box.append(button);
  }

  /** Answers whether the tapped element loads one. */
  open(tapped: Element): boolean {
    const button = tapped.closest(`.${OPENER}`);
    const frame = button && this.frames.get(button);
    if (!frame) {
      return false;
    }
    const place = createElement('span', 'core-frame');
    frame.title = nameFrame(frame);
    releaseFrame(frame);
    frame.setAttribute('sandbox', FRAME_RIGHTS);
    place.append(frame);
    button.replaceWith(place);
    this.focus.watch(place, { isTrusted: false, tookField: () => leaveLink(place, frame) });
    frame.focus();
    return true;
  }
}

function createElement<Name extends keyof HTMLElementTagNameMap>(name: Name, className: string, text = '') {
  return Object.assign(document.createElement(name), { className, textContent: text });
}

function takeSize({ style }: HTMLElement, frame: HTMLIFrameElement): void {
  const { width, height } = frame;
  style.cssText = frame.style.cssText;
  frame.removeAttribute('style');
  style.width ||= toLength(width) || '300px';
  style.height ||= toLength(height);
  if (Number(width) && Number(height)) {
    // One that is made narrower becomes lower, too.
    style.aspectRatio = `${width} / ${height}`;
    style.height = 'auto';
  } else if (!style.height || style.height.endsWith('%')) {
    style.aspectRatio ||= FILM;
    style.height = 'auto';
  } else {
    style.minHeight = style.height;
    style.height = 'auto';
  }
}

/** Attributes leave the unit away. */
function toLength(size: string): string {
  return Number(size) ? `${size}px` : size;
}

function leaveLink(place: Element, { src, title }: HTMLIFrameElement): void {
  place.parentElement!.replaceWith(Object.assign(document.createElement('a'), { href: src, textContent: title }));
}
