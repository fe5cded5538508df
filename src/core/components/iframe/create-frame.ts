/** What framed pages may do. They may not lead the app itself to another address. */
const RIGHTS =
  'allow-downloads allow-forms allow-modals allow-popups allow-popups-to-escape-sandbox allow-presentation ' +
  'allow-same-origin allow-scripts';

/**
 * Not made by a template: that would put the frame into the page before its address is known, as a page of the app's own
 * origin.
 *
 * @param isDocument whether it shows a PDF and nothing else: browsers refuse those in a sandbox
 */
export function createFrame(address: string, title: string, isDocument: boolean): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.className = 'core-iframe';
  frame.title = title;
  frame.style.cssText = 'display: block; width: 100%; height: 100%; border: 0';
  frame.allow = 'autoplay; fullscreen; unload';
  if (!isDocument) {
    frame.setAttribute('sandbox', RIGHTS);
  }
  frame.src = address;
  return frame;
}
