import { escapeHtml } from './escape-html';

/** Its title, or else where its page comes from. */
export function nameFrame({ title, src }: HTMLIFrameElement): string {
  return title.trim() || new URL(src).host;
}

/** Shows its name in place of its page, which could take the focus, and with it what is typed. */
export function holdFrame(frame: HTMLIFrameElement): void {
  frame.setAttribute('sandbox', '');
  // Firefox would give it the focus as soon as the caret of a text stands before it.
  frame.setAttribute('tabindex', '-1');
  frame.setAttribute('srcdoc', `<body style=font-family:sans-serif>${escapeHtml(nameFrame(frame))}`);
}

/** Its page loads again wherever it stands next. */
export function releaseFrame(frame: HTMLIFrameElement): void {
  ['sandbox', 'srcdoc', 'tabindex'].forEach((name) => frame.removeAttribute(name));
}
