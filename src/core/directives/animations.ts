import { Directive, computed, input } from '@angular/core';

/** Fades an element in when it comes and out when it goes. */
@Directive({
  selector: '[coreShowHideAnimation]',
  host: { 'animate.enter': 'core-fade-in', 'animate.leave': 'core-fade-out' },
})
export class CoreShowHideAnimation {}

/** Slides an element in from that side when it comes, and back out when it goes. Without a side it does not move. */
@Directive({
  selector: '[coreSlideInOut]',
  host: { '[animate.enter]': 'entering()', '[animate.leave]': 'leaving()' },
})
export class CoreSlideInOut {
  readonly coreSlideInOut = input<'fromLeft' | 'fromRight' | undefined>();

  protected readonly entering = computed(() => this.slide('in'));
  protected readonly leaving = computed(() => this.slide('out'));

  private slide(way: 'in' | 'out'): string {
    const side = this.coreSlideInOut();
    return side ? `core-slide-${way} core-${side === 'fromLeft' ? 'from-left' : 'from-right'}` : '';
  }
}
