import { NgComponentOutlet } from '@angular/common';
import { Component, ElementRef, Injectable, Injector, Type, inject, input } from '@angular/core';
import type { CorePageParams } from './page-registry';

/** The popover that a component sits in. The component gets it by injection. */
@Injectable()
export class CorePopover {
  private readonly element = inject<ElementRef<HTMLElement>>(ElementRef);

  /** Hands the result to whoever opened the popover. */
  async close(result?: unknown): Promise<void> {
    await this.element.nativeElement.closest('ion-popover')?.dismiss(result);
  }
}

@Component({
  selector: 'core-popover',
  imports: [NgComponentOutlet],
  providers: [CorePopover],
  template: '<ng-container *ngComponentOutlet="content(); inputs: params(); injector: injector" />',
  styles: ':host { outline: none !important; }',
  host: { tabindex: '-1' },
})
export class CorePopoverComponent {
  readonly content = input.required<Type<unknown>>();
  readonly params = input.required<CorePageParams>();

  protected readonly injector = inject(Injector);
}
