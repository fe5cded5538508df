import { DestroyRef, Signal, TemplateRef, inject } from '@angular/core';
import type { CoreContextMenuComponent } from '@core/components/context-menu/context-menu';
import { CorePage } from './page';

/** What a page or one of its components shows at the end of the header. */
export interface CoreHeaderPart {
  readonly buttons?: Signal<TemplateRef<void>>;
  readonly menu?: CoreContextMenuComponent;
  /** False while its tab is not selected. */
  readonly shown?: Signal<boolean>;
}

/** The header of the page shows it for as long as the calling component is there. */
export function bringToHeader(part: CoreHeaderPart): void {
  const { headerParts } = inject(CorePage);
  headerParts.update((parts) => [...parts, part]);
  inject(DestroyRef).onDestroy(() => headerParts.update((parts) => parts.filter((other) => other !== part)));
}

/** What the header shows now: that of the page and that of a page beside it, which has no header of its own. */
export function shownHeaderParts(page: CorePage): readonly CoreHeaderPart[] {
  const pages = page.stacks().flatMap((stack) => (stack.active() && stack.pane() === 'beside' && stack.top()) || []);
  return [...page.headerParts().filter(({ shown }) => shown?.() ?? true), ...pages.flatMap(shownHeaderParts)];
}
