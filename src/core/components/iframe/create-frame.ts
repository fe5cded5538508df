/** Windows would outlive the frame, and packages share an origin: one would reach into what is opened after it. */
export const PACKAGE_RIGHTS =
  'allow-downloads allow-forms allow-modals allow-presentation allow-same-origin allow-scripts';

/** No framed page may lead the app itself to another address. */
export const PAGE_RIGHTS = `${PACKAGE_RIGHTS} allow-popups allow-popups-to-escape-sandbox`;

/**
 * Not made by a template: that would put the frame into the page before its address is known, as a page of the app's own
 * origin.
 *
 * @param rights none for what is a PDF and nothing else: browsers refuse those in a sandbox
 */
export function createFrame(address: string, title: string, rights?: string): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.className = 'core-iframe';
  frame.title = title;
  frame.style.cssText = 'display: block; width: 100%; height: 100%; border: 0';
  frame.allow = 'autoplay; fullscreen; unload';
  if (rights) {
    frame.setAttribute('sandbox', rights);
  }
  frame.src = address;
  return frame;
}
