import { DestroyRef, effect, inject } from '@angular/core';
import { CoreKeyboard } from '@core/services/keyboard.service';

/** Gives the editor the height that its page leaves free, now and whenever the page or the keyboard changes. */
export function keepMaximized(editor: HTMLElement, showCaret: () => void): void {
  const keyboard = inject(CoreKeyboard);
  let content: HTMLIonContentElement | null = null;

  const maximizeEditorSize = async () => {
    // It may have been made before it came into its page.
    if (!content) {
      content = editor.closest('ion-content');
      if (content) {
        sizes.observe(content);
      }
    }
    const scroller = await content?.getScrollElement();
    const visible = (scroller?.clientHeight ?? 0) - keyboard.height();
    if (scroller && visible > 0) {
      const free = visible - getSurroundingHeight(editor, scroller);
      editor.style.height = free > 0 ? `${free}px` : '';
      showCaret();
    }
  };

  // A new height inside the observer would be reported as a loop.
  const sizes = new ResizeObserver(() => requestAnimationFrame(() => void maximizeEditorSize()));
  sizes.observe(editor);
  effect(() => {
    if (keyboard.isOpen() || content) {
      void maximizeEditorSize();
    }
  });
  inject(DestroyRef).onDestroy(() => sizes.disconnect());
}

/** A frame as high as the page pushes everything else out of it, which then can be measured. The text stays where it is. */
function getSurroundingHeight(editor: HTMLElement, scroller: HTMLElement): number {
  editor.style.paddingBottom = `${scroller.clientHeight}px`;
  const height = scroller.scrollHeight - editor.offsetHeight;
  editor.style.paddingBottom = '';
  return height;
}
