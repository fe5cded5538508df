/**
 * Windows would outlive the frame, and packages share an origin: one would reach into what is opened after it. Dialogs show
 * above the whole app, also those of a covered page: a file that anybody may have written could ask for a password there.
 */
export const FILE_RIGHTS = 'allow-downloads allow-forms allow-presentation allow-same-origin allow-scripts';

/** Exercises of a course tell and ask with dialogs. */
export const PACKAGE_RIGHTS = `${FILE_RIGHTS} allow-modals`;

/** No framed page may lead the app itself to another address. */
export const PAGE_RIGHTS = `${PACKAGE_RIGHTS} allow-popups allow-popups-to-escape-sandbox`;

/**
 * Not made by a template: that would put the frame into the page before its address is known, as a page of the app's own
 * origin.
 */
export function createFrame(address: string, title: string, rights: string): HTMLIFrameElement {
  const frame = document.createElement('iframe');
  frame.className = 'core-iframe';
  frame.title = title;
  // Pages without a background count on the white of browsers.
  frame.style.cssText = 'display: block; width: 100%; height: 100%; border: 0; background: white';
  frame.allow = 'autoplay; fullscreen; unload';
  frame.setAttribute('sandbox', rights);
  frame.src = address;
  return frame;
}
