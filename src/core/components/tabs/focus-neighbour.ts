/** Moves the focus along a row of tabs, and from its end to the other one. */
export function focusNeighbour(tab: HTMLElement, step: 1 | -1): void {
  const tabs = [...(tab.parentElement?.children ?? [])];
  (tabs.at((tabs.indexOf(tab) + step) % tabs.length) as HTMLElement).focus();
}
