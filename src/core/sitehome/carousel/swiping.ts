import Swiper from 'swiper';
import { Autoplay } from 'swiper/modules';

/** Milliseconds from one picture to the next. */
const INTERVAL = 2000;
/** How much of them the movement takes. */
const MOVEMENT = 300;

/** Moves the slides of an element, for as long as the user sees it. */
export class CoreSwiping {
  private readonly swiper: Swiper;
  private readonly onScreen: IntersectionObserver;
  private readonly isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
  private isOnScreen = false;

  constructor(
    element: HTMLElement,
    changed: (index: number) => void,
    private isPageShown: boolean,
  ) {
    // Swiper asks for it now, when the element may not stand in the page yet, and keeps to it.
    element.dir = document.dir || 'ltr';
    this.swiper = new Swiper(element, {
      modules: [Autoplay],
      loop: true,
      // A pull that begins on a picture refreshes the page.
      touchStartPreventDefault: false,
      speed: MOVEMENT,
      autoplay: { delay: INTERVAL - MOVEMENT, disableOnInteraction: false, pauseOnMouseEnter: true },
      on: { realIndexChange: ({ realIndex }) => changed(realIndex) },
    });
    this.swiper.autoplay.stop();
    this.onScreen = new IntersectionObserver((entries) => {
      this.isOnScreen = entries.at(-1)!.isIntersecting;
      this.move();
    });
    this.onScreen.observe(element);
  }

  /** What another page covers still counts as on the screen, and would draw a frame after the other. */
  setPageShown(isShown: boolean): void {
    this.isPageShown = isShown;
    this.move();
  }

  end(): void {
    this.onScreen.disconnect();
    this.swiper.destroy();
  }

  private move(): void {
    const { autoplay } = this.swiper;
    if (this.isOnScreen && this.isPageShown && !this.isStill) {
      autoplay.start();
    } else {
      autoplay.stop();
    }
  }
}
