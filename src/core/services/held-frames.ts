import { escapeHtml } from './escape-html';

/** Its title, or else where its page comes from. */
export function nameFrame({ title, src }: HTMLIFrameElement): string {
  return title.trim() || new URL(src).host;
}

/** Shows its name in place of its page, which could take the focus, and with it what is typed. */
export function holdFrame(frame: HTMLIFrameElement): void {
  frame.setAttribute('sandbox', '');
  frame.setAttribute('srcdoc', `<body style=font-family:sans-serif>${escapeHtml(nameFrame(frame))}`);
}
