export interface EditorButton {
  /** Translation key. */
  readonly label: string;
  readonly icon: string;
  /** Stands beside the icon. */
  readonly text?: string;
  /** The browser's editing command and its value. */
  readonly command: string;
  readonly value?: string;
}

export const EDITOR_BUTTONS: readonly EditorButton[] = [
  { label: 'core.editor.bold', icon: 'fa-bold', command: 'bold' },
  { label: 'core.editor.italic', icon: 'fa-italic', command: 'italic' },
  { label: 'core.editor.underline', icon: 'fa-underline', command: 'underline' },
  { label: 'core.editor.strikethrough', icon: 'fa-strikethrough', command: 'strikeThrough' },
  { label: 'core.editor.paragraph', icon: 'fa-paragraph', command: 'formatBlock', value: '<p>' },
  { label: 'core.editor.heading1', icon: 'fa-header', text: '1', command: 'formatBlock', value: '<h1>' },
  { label: 'core.editor.heading2', icon: 'fa-header', text: '2', command: 'formatBlock', value: '<h2>' },
  { label: 'core.editor.heading3', icon: 'fa-header', text: '3', command: 'formatBlock', value: '<h3>' },
  { label: 'core.editor.bulletlist', icon: 'fa-list-ul', command: 'insertUnorderedList' },
  { label: 'core.editor.numberedlist', icon: 'fa-list-ol', command: 'insertOrderedList' },
  { label: 'core.editor.clearformat', icon: 'fa-eraser', command: 'removeFormat' },
];

/** Whether the command holds where the caret stands. */
export function isPressed({ command, value }: EditorButton): boolean {
  return value ? `<${document.queryCommandValue(command)}>` === value : document.queryCommandState(command);
}
