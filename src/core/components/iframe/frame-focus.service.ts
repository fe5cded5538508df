import { Injectable, inject } from '@angular/core';
import { TEXT_FIELDS } from '@core/services/app.service';
import { limit } from '@core/services/limit';
import { CoreTaps } from '@core/services/taps.service';

/** How long to wait for what follows when the focus has left an element, in milliseconds. */
const PATIENCE = 100;
/** How often the focus moves to a frame within a second, at most. A page that goes on giving and taking it stops the app. */
const MOST_MOVES = 50;
/** More than any page needs. Counted over one second. Nobody reads those that nobody asked for, but that takes time, too. */
const MOST_MESSAGES = 2000;

export interface CoreWatchedFrame {
  /** Whether it may take the focus from a field while the user sees it, as the site's own activities do. */
  readonly isTrusted: boolean;
  /** It took the focus from a field, which gets that back, or keeps the app busy. */
  tookField(): void;
}

/**
 * Keeps what is typed in the app from the pages in frames. Browsers let each of them take the focus whenever it wants to,
 * on covered pages too, and give it all keys from then on. They don't tell whether the user has tapped it. But nobody can
 * tap a frame that does not show, nor one in a text while a field has the focus: `theme/frames.scss` sees to that.
 *
 * A frame can also scroll the page around it, and so bring a button of the app under the finger that taps in the frame.
 */
@Injectable({ providedIn: 'root' })
export class CoreFrameFocus {
  private readonly frames = new WeakMap<Element, CoreWatchedFrame>();
  /** What had the focus last. Nothing once the user has left it for the page around it. */
  private last = document.activeElement;
  /** The key that leads to the next field is down. It may lead into a frame. */
  private isMovingOn = false;
  private timer?: ReturnType<typeof setInterval>;
  /** The frame that the user has tapped last, and where it stood. */
  private used?: { readonly place: Element; readonly top: number };
  private isUserScrolling = false;
  private readonly taps = inject(CoreTaps);
  private readonly isTooOften = limit(MOST_MOVES);
  private readonly isTooMuch = limit(MOST_MESSAGES);

  constructor() {
    addEventListener('focusin', ({ target }) => this.settle(target as Element));
    addEventListener('focusout', () =>
      setTimeout(() => document.activeElement === document.body && this.settle(null), PATIENCE),
    );
    addEventListener('keydown', ({ key }) => (this.isMovingOn = key === 'Tab'), { capture: true });
    addEventListener('keyup', () => (this.isMovingOn = false), { capture: true });
    addEventListener('blur', () => {
      clearInterval(this.timer);
      const place = document.activeElement?.closest('.core-frame');
      if (place && this.isTooOften()) {
        this.frames.get(place)?.tookField();
      }
      // Nothing tells that a frame takes it from another one, or while the user is in another window.
      this.timer = setInterval(() => this.look(), PATIENCE);
      this.look();
    });
    for (const type of ['wheel', 'pointercancel']) {
      addEventListener(type, () => (this.isUserScrolling = true), { capture: true, passive: true });
    }
    addEventListener('pointerdown', () => this.used && this.heedPlace(), { capture: true });
    // Every page can write to the window of the app.
    addEventListener(
      'message',
      ({ source }) => this.isTooMuch() && this.findFrame(source as Window | null)?.tookField(),
    );
  }

  /** `place` is the element with the class "core-frame" around the frame. */
  watch(place: Element, frame: CoreWatchedFrame): void {
    this.frames.set(place, frame);
  }

  /** The one in which the page stands. */
  private findFrame(page: Window | null): CoreWatchedFrame | undefined {
    let outer = page;
    while (outer && outer.parent !== outer && outer.parent !== window) {
      outer = outer.parent;
    }
    const places = [...document.querySelectorAll('.core-frame')];
    const place = places.find((place) => (place.shadowRoot ?? place).querySelector('iframe')?.contentWindow === outer);
    return place && this.frames.get(place);
  }

  private settle(focused: Element | null): void {
    clearInterval(this.timer);
    this.last = focused;
    this.isMovingOn = false;
    this.used = undefined;
  }

  private heedPlace(): void {
    const focused = document.activeElement?.closest('.core-frame');
    // A frame can give the focus back before it scrolls.
    const place = focused ?? this.used?.place;
    if (!place?.checkVisibility()) {
      this.used = undefined;
      return;
    }
    const { top } = place.getBoundingClientRect();
    const hasMoved = place === this.used?.place && top !== this.used.top;
    if (hasMoved && !this.isUserScrolling) {
      this.taps.lead(place);
    }
    this.isUserScrolling &&= hasMoved;
    this.used = { place, top };
  }

  private look(): void {
    this.heedPlace();
    const { last } = this;
    const place = document.activeElement?.closest('.core-frame');
    const frame = place && this.frames.get(place);
    if (!frame || place === last) {
      return;
    }
    const isFromField = last?.matches(TEXT_FIELDS);
    if (!place.checkVisibility() || (isFromField && !frame.isTrusted && !this.isMovingOn)) {
      if (isFromField) {
        frame.tookField();
      }
      // The browser is still about to give it to the frame, and would go on with that.
      setTimeout(() => {
        focus();
        (last as HTMLElement | null)?.focus({ preventScroll: true });
      });
    } else {
      this.last = place;
    }
  }
}
