/*
 * Presents one lesson question from the record and the form that its parent hands in. The form is
 * passed in and not built here, so what the learner types stays with whoever made it. `submitted`
 * carries no value: a parent that hears it has to read the answer from the form it passed.
 */
import { Component, input, output } from '@angular/core';
import { ReactiveFormsModule } from '@angular/forms';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';
import type { AddonModLessonQuestionForm } from '../lesson-helper.service';
import type { AddonModLessonQuestion } from '../lesson.records';
import { LESSON_COMPONENT } from '../lesson-sync.service';

/** The answers of a question page, in the form that they have there. */
@Component({
  selector: 'addon-mod-lesson-question',
  imports: [CoreFormatTextDirective, CoreRichTextEditorComponent, CoreTranslatePipe, IonButton, ReactiveFormsModule],
  templateUrl: './question.html',
  styleUrl: './question.scss',
})
export class AddonModLessonQuestionComponent {
  readonly question = input.required<AddonModLessonQuestion>();
  readonly form = input.required<AddonModLessonQuestionForm>();
  readonly componentId = input.required<number>();
  readonly isBusy = input.required<boolean>();
  readonly submitted = output<void>();

  /**
   * A template reaches only the members of its class, so the imported constant needs a field.
   */
  protected readonly component = LESSON_COMPONENT;
}
