/** The user leaves the app for so many minutes, and comes back. */
export function stayAway(minutes: number): void {
  const isHidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true);
  document.dispatchEvent(new Event('visibilitychange'));
  const back = Date.now() + minutes * 60_000;
  vi.spyOn(Date, 'now').mockReturnValue(back);
  isHidden.mockReturnValue(false);
  document.dispatchEvent(new Event('visibilitychange'));
}
