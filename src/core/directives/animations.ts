import { type AnimationCallbackEvent, Directive, computed, input } from '@angular/core';

/** Fades an element in when it comes and out when it goes. */
@Directive({
  selector: '[coreShowHideAnimation]',
  host: { 'animate.enter': 'core-fade-in', 'animate.leave': 'core-fade-out' },
})
export class CoreShowHideAnimation {}

/** Slides an element in from that side when it comes, and back out when it goes. Without a side it does not move. */
@Directive({
  selector: '[coreSlideInOut]',
  host: { '[animate.enter]': 'entering()', '(animate.leave)': 'leave($event)' },
})
export class CoreSlideInOut {
  readonly coreSlideInOut = input<'fromLeft' | 'fromRight' | undefined>();

  protected readonly entering = computed(() => this.slide('in'));

  /** Angular keeps elements that leave without a class in memory for good. */
  protected leave({ target, animationComplete }: AnimationCallbackEvent): void {
    const classes = this.slide('out');
    target.classList.add(...classes);
    // There is none for users who want less movement.
    if (!classes.length || !target.getAnimations().length) {
      animationComplete();
    }
  }

  private slide(way: 'in' | 'out'): string[] {
    const side = this.coreSlideInOut();
    return side ? [`core-slide-${way}`, side === 'fromLeft' ? 'core-from-left' : 'core-from-right'] : [];
  }
}
