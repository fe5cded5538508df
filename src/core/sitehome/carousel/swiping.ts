import Swiper from 'swiper';
import { Autoplay } from 'swiper/modules';

/** Milliseconds from one picture to the next. */
const INTERVAL = 2000;
/** How much of them the movement takes. */
const MOVEMENT = 300;

/** Moves the slides of an element, for as long as it is on the screen. */
export class CoreSwiping {
  private readonly swiper: Swiper;
  private readonly onScreen: IntersectionObserver;

  constructor(element: HTMLElement, changed: (index: number) => void) {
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
    const isStill = matchMedia('(prefers-reduced-motion: reduce)').matches;
    this.onScreen = new IntersectionObserver((entries) => {
      const { autoplay } = this.swiper;
      if (entries.at(-1)!.isIntersecting && !isStill) {
        autoplay.start();
      } else {
        autoplay.stop();
      }
    });
    this.onScreen.observe(element);
  }

  end(): void {
    this.onScreen.disconnect();
    this.swiper.destroy();
  }
}
