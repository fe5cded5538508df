/** Moves the focus along a row of tabs, and from its end to the other one. */
export function focusNeighbour(tab: HTMLElement, step: 1 | -1): void {
  const tabs = [...(tab.parentElement?.children ?? [])];
  const way = tab.matches(':dir(rtl)') ? -step : step;
  (tabs.at((tabs.indexOf(tab) + way) % tabs.length) as HTMLElement).focus();
}
