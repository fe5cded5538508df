import { Component, computed, effect, linkedSignal } from '@angular/core';
import { FormControl } from '@angular/forms';
import type { EssayQuestion } from '@contract/questions';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreNoteComponent } from '@core/components/note/note';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreQuestionBaseComponent } from '@core/question/question-base';
import { formatHtmlLines } from '@core/services/html-lines';

@Component({
  selector: 'addon-qtype-essay',
  imports: [
    CoreFileComponent,
    CoreFormatTextDirective,
    CoreNoteComponent,
    CoreRichTextEditorComponent,
    CoreTranslatePipe,
  ],
  templateUrl: './essay.html',
  styleUrl: './essay.scss',
})
export class AddonQtypeEssayComponent extends CoreQuestionBaseComponent<EssayQuestion> {
  protected readonly formatHtmlLines = formatHtmlLines;
  protected readonly formControl = new FormControl('');
  /** What the editor holds, for the form in which the question stands. The page may read that with the same key. */
  protected readonly written = linkedSignal(() => this.question().textarea?.text ?? '');
  /** A question that is closed shows its answer instead. */
  protected readonly showsAnswer = computed(() => {
    const { textarea, answer, attachments, allowsAttachments } = this.question();
    return !textarea && Boolean(answer || (!attachments?.length && !allowsAttachments));
  });

  constructor() {
    super('AddonQtypeEssayComponent');
    // The page may read its questions again.
    effect(() => this.formControl.setValue(this.question().textarea?.text ?? ''));
  }
}
