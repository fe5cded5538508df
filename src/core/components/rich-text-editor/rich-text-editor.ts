import {
  Component,
  DestroyRef,
  ElementRef,
  Injector,
  afterNextRender,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { cleanHtml } from '@core/services/html-cleaner';
import { getCurrentCursorPosition, setCurrentCursorPosition } from './caret';
import { EDITOR_BUTTONS, isPressed } from './editor-buttons';
import { CoreEditorImages } from './editor-images.service';
import { keepMaximized } from './maximize-editor';

/** Without the line break a heading could not be begun in it. */
const EMPTY = '<p><br></p>';
/** What is worth keeping without a word beside it. */
const CONTENTS = 'img, iframe, video, audio, table, hr';
const BEGUN = 'li, h1, h2, h3';

/** Writes the HTML of a form control, as formatted text or as its code. It takes the height that the page has left. */
@Component({
  selector: 'core-rich-text-editor',
  imports: [CoreIconComponent, CoreTranslatePipe],
  templateUrl: './rich-text-editor.html',
  styleUrl: './rich-text-editor.scss',
  // Forms look for the first field that is wrong by this class.
  host: { '[class.ng-invalid]': 'invalid()' },
})
export class CoreRichTextEditorComponent {
  readonly control = input.required<AbstractControl<string | null | undefined>>();
  readonly placeholder = input('');
  readonly name = input('core-rich-text-editor');
  /** The feature and the item to which the pictures belong. */
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  /** The value after each change by the user; null when the field is empty. */
  readonly contentChanged = output<string | null>();

  protected readonly buttons = EDITOR_BUTTONS;
  protected readonly editorSupported = inject(CoreDomUtilsProvider).isRichTextEditorSupported();
  protected readonly rteEnabled = signal(false);
  protected readonly empty = signal(true);
  protected readonly disabled = signal(false);
  protected readonly invalid = signal(false);
  /** Commands that hold where the caret stands. */
  protected readonly pressed = signal<readonly string[]>([]);

  private readonly editor = viewChild.required<ElementRef<HTMLElement>>('editor');
  private readonly textarea = viewChild.required<ElementRef<HTMLTextAreaElement>>('textarea');
  private readonly images = inject(CoreEditorImages);
  private readonly injector = inject(Injector);
  /** The value that both fields show. */
  private shown?: string | null;

  constructor() {
    void inject(CoreDomUtilsProvider)
      .isRichTextEditorEnabled()
      .then((enabled) => this.rteEnabled.set(enabled && this.editorSupported));
    effect((onCleanup) => {
      const control = this.control();
      untracked(() => this.follow(control));
      const changes = control.events.subscribe(() => this.follow(control));
      onCleanup(() => changes.unsubscribe());
    });
    this.watchCaret();
    keepMaximized(inject(ElementRef).nativeElement);
  }

  /** Empties the field, for instance after its text was sent. */
  clearText(): void {
    this.editor().nativeElement.innerHTML = EMPTY;
    this.textarea().nativeElement.value = '';
    this.setValue(null);
    if (this.rteEnabled()) {
      setCurrentCursorPosition(this.editor().nativeElement);
    }
  }

  protected onChange(event: Event): void {
    const value = this.rteEnabled() ? this.readEditor() : this.readTextarea();
    if (value !== null) {
      this.setValue(value);
      this.control().markAsDirty();
    } else if (this.rteEnabled() && this.isBegun(event as InputEvent)) {
      this.setValue(null);
    } else {
      this.clearText();
    }
    this.contentChanged.emit(this.control().value ?? null);
  }

  protected toggleEditor(event: Event): void {
    event.preventDefault();
    event.stopPropagation();
    this.show(this.control().value);
    this.rteEnabled.update((enabled) => !enabled);
    afterNextRender(() => this.focus(), { injector: this.injector });
  }

  protected buttonAction(event: Event, command: string, value?: string): void {
    event.preventDefault();
    event.stopPropagation();
    const editor = this.editor().nativeElement;
    editor.focus();
    const caret = getSelection()?.isCollapsed ? getCurrentCursorPosition(editor) : -1;
    document.execCommand(command, false, value);
    // Browsers put it before the text of which they make a list.
    if (getCurrentCursorPosition(editor) < caret) {
      setCurrentCursorPosition(editor, caret);
    }
    this.findPressed();
  }

  protected prepareParagraphs(): void {
    document.execCommand('defaultParagraphSeparator', false, 'p');
  }

  /** What is pasted or dropped comes with the markup of the page that it was taken from. */
  protected cleanInserted(event: InputEvent): void {
    const html = event.dataTransfer?.getData('text/html');
    if (html) {
      event.preventDefault();
      const [place] = event.getTargetRanges();
      getSelection()?.setBaseAndExtent(place.startContainer, place.startOffset, place.endContainer, place.endOffset);
      document.execCommand('insertHTML', false, this.images.cleanPasted(html));
      this.treatExternalContent();
    } else if (event.dataTransfer?.files.length) {
      // A picture file has no address that others could reach.
      event.preventDefault();
    }
  }

  /** Takes over what others change at the control. */
  private follow(control: AbstractControl<string | null | undefined>): void {
    this.disabled.set(control.disabled);
    this.invalid.set(control.invalid);
    if (control.value !== this.shown) {
      this.show(control.value);
    }
  }

  private show(value: string | null | undefined): void {
    const editor = this.editor().nativeElement;
    const caret = getCurrentCursorPosition(editor);
    this.shown = value;
    this.empty.set(isNullOrWhiteSpace(value));
    editor.innerHTML = this.empty() ? EMPTY : cleanHtml(value!);
    this.textarea().nativeElement.value = value ?? '';
    if (caret >= 0) {
      setCurrentCursorPosition(editor, caret);
    }
    this.treatExternalContent();
  }

  private treatExternalContent(): void {
    const owner = { component: this.component(), componentId: this.componentId() };
    void this.images.show(this.editor().nativeElement, owner);
  }

  private readEditor(): string | null {
    const editor = this.editor().nativeElement;
    freeLists(editor);
    const isEmpty = isNullOrWhiteSpace(editor.textContent) && !editor.querySelector(CONTENTS);
    return isEmpty ? null : this.images.read(editor);
  }

  /** Whether the empty area waits for the first word of a list or heading, or for the rest of an input method's. */
  private isBegun({ inputType, isComposing }: InputEvent): boolean {
    return isComposing || (!inputType.startsWith('delete') && !!this.editor().nativeElement.querySelector(BEGUN));
  }

  private readTextarea(): string | null {
    const text = this.textarea().nativeElement.value;
    if (isNullOrWhiteSpace(text)) {
      return null;
    }
    return /<[a-z!/]/i.test(text) ? cleanHtml(text) : text;
  }

  private setValue(value: string | null): void {
    const control = this.control();
    this.shown = value;
    this.empty.set(value === null);
    control.setValue(value, { emitEvent: false });
    // The form learns whether the value is right, while its change event tells of other people's changes only.
    control.setErrors(control.errors);
  }

  private focus(): void {
    const editor = this.editor().nativeElement;
    if (this.rteEnabled()) {
      editor.focus();
      setCurrentCursorPosition(editor);
    } else {
      this.textarea().nativeElement.focus();
    }
  }

  private watchCaret(): void {
    const look = () => {
      if (getCurrentCursorPosition(this.editor().nativeElement) >= 0) {
        this.findPressed();
      }
    };
    document.addEventListener('selectionchange', look);
    inject(DestroyRef).onDestroy(() => document.removeEventListener('selectionchange', look));
  }

  private findPressed(): void {
    this.pressed.set(this.buttons.filter(isPressed).map(({ label }) => label));
  }
}

/** Browsers put a new list into the paragraph where it was begun, but HTML has no place for it there. */
function freeLists(editor: Element): void {
  const selection = getSelection();
  const { anchorNode, anchorOffset = 0, focusNode, focusOffset = 0 } = selection ?? {};
  const paragraphs = [...editor.querySelectorAll('p:has(> ul, > ol)')];
  paragraphs.forEach((paragraph) => paragraph.replaceWith(...paragraph.childNodes));
  if (paragraphs.length && anchorNode && focusNode) {
    selection!.setBaseAndExtent(anchorNode, anchorOffset, focusNode, focusOffset);
  }
}

/** Tabs and other blanks count as text. */
function isNullOrWhiteSpace(text: string | null | undefined): boolean {
  return !text?.replace(/[\n\r ]/g, '');
}
