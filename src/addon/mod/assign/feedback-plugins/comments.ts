import { Component, type OnInit, computed, inject } from '@angular/core';
import { FormControl } from '@angular/forms';
import type { EditorText } from '@contract/assignment';
import { CoreIconComponent } from '@core/components/icon';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import type { AssignPluginInputData } from '../assign.records';
import { AddonModAssignProvider } from '../assign.service';
import { AddonModAssignGradeForm } from '../grading/grade-form';
import { AddonModAssignFeedbackCommentsHandler } from './comments.handler';
import { AddonModAssignFeedbackPluginBaseComponent } from './plugin-base';

const HTML = 1;

/** What the teacher says about a submission. */
@Component({
  selector: 'addon-mod-assign-feedback-comments',
  imports: [CoreFormatTextDirective, CoreIconComponent, CoreRichTextEditorComponent, CoreTranslatePipe, IonButton],
  template: `
    @if (edit()) {
      <core-rich-text-editor
        autoFocus
        name="assignfeedbackcomments_editor"
        [control]="control"
        [placeholder]="plugin().name"
        [component]="component"
        [componentId]="assign().cmid"
      />
    } @else if (text() || canEdit()) {
      <h2 class="core-heading">{{ plugin().name }}</h2>
      @if (text() || !isSent()) {
        <div class="core-card">
          <div class="text">
            <core-format-text
              maxHeight="80"
              fullOnClick="true"
              [fullTitle]="plugin().name"
              [text]="text()"
              [component]="component"
              [componentId]="assign().cmid"
            />
            @if (!isSent()) {
              <p class="core-hint"><core-icon name="time" /> {{ 'core.notsent' | translate }}</p>
            }
          </div>
          @if (canEdit()) {
            <ion-button
              fill="clear"
              [attr.aria-label]="'addon.mod_assign.editcomment' | translate"
              (click)="editComment()"
            >
              <core-icon slot="icon-only" name="create" />
            </ion-button>
          }
        </div>
      } @else {
        <div class="core-actions">
          <ion-button fill="outline" (click)="editComment()">
            <core-icon slot="start" name="create" />
            {{ 'addon.mod_assign.editcomment' | translate }}
          </ion-button>
        </div>
      }
    }
  `,
  styles: `
    .core-card {
      display: flex;
      gap: var(--space-2);
      align-items: start;
      justify-content: end;
    }

    .core-actions {
      margin-bottom: var(--space-4);
    }

    .text {
      flex: 1;
      min-width: 0;
    }
  `,
})
export class AddonModAssignFeedbackCommentsComponent
  extends AddonModAssignFeedbackPluginBaseComponent
  implements OnInit
{
  private readonly assignments = inject(AddonModAssignProvider);
  /** In the page in which the grade is given. */
  private readonly form = inject(AddonModAssignGradeForm, { optional: true });
  private readonly draft = computed(() => this.form?.getPluginDraftData(this.plugin()) as EditorText | undefined);

  protected readonly control = new FormControl<string | null>(null);
  protected readonly text = computed(
    () => this.draft()?.text ?? this.assignments.getSubmissionPluginText(this.plugin()),
  );
  protected readonly isSent = computed(() => !this.draft() && !this.plugin().isWaiting);

  ngOnInit(): void {
    this.control.setValue(this.text() || null);
  }

  /** What is typed is a draft at once. What was there before comes back when the user would rather not. */
  protected readonly editComment = action(async () => {
    const [draft, before] = [this.draft(), this.text()];
    const editorfields = [{ name: this.plugin().type, text: before, format: HTML }];
    const read = (data: AssignPluginInputData) =>
      AddonModAssignFeedbackCommentsHandler.getTextFromInputData(data, before);
    const keep = (text: string) => this.form!.saveFeedbackDraft(this.plugin(), { text, format: HTML });
    const data = await this.editFeedback({ ...this.plugin(), editorfields }, (typed) => keep(read(typed)));
    if (data && read(data) !== before) {
      keep(read(data));
    } else if (draft) {
      this.form!.saveFeedbackDraft(this.plugin(), draft);
    } else {
      this.form!.discardPluginFeedbackDraft(this.plugin());
    }
  });
}
