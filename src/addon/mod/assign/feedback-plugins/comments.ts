import { Component, type OnInit, inject, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { AssignKeptText } from '../kept-text';
import { type AssignComment, AddonModAssignCommentTexts } from './comment-texts.service';
import { AddonModAssignFeedbackCommentsHandler } from './comments.handler';
import { AddonModAssignFeedbackPluginBaseComponent } from './plugin-base';

/** What the teacher says about a submission. */
@Component({
  selector: 'addon-mod-assign-feedback-comments',
  imports: [CoreFormatTextDirective, CoreIconComponent, CoreRichTextEditorComponent, CoreTranslatePipe, IonButton],
  template: `
    @if (comment(); as comment) {
      @if (edit()) {
        <core-rich-text-editor
          name="assignfeedbackcomments_editor"
          [control]="written.control"
          [placeholder]="plugin().name"
          [component]="component"
          [componentId]="assign().cmid"
          (contentChanged)="written.onChange($event)"
        />
      } @else if (comment.text || canEdit()) {
        <h2 class="core-heading">{{ plugin().name }}</h2>
        <div class="core-card">
          <div class="text">
            <core-format-text
              maxHeight="80"
              fullOnClick="true"
              [fullTitle]="plugin().name"
              [text]="comment.text"
              [component]="component"
              [componentId]="assign().cmid"
            />
            @if (!comment.isSent) {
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
  private readonly texts = inject(AddonModAssignCommentTexts);

  protected readonly comment = signal<AssignComment | undefined>(undefined);
  protected readonly written = new AssignKeptText(() => `mod_assign:${this.assign().id}:comment:${this.userId()}`);

  async ngOnInit(): Promise<void> {
    const comment = await this.texts.read(this.assign().id, this.userId(), this.plugin());
    this.written.begin(comment.text);
    this.comment.set(comment);
  }

  override forget(): Promise<void> {
    return this.written.forget();
  }

  protected readonly editComment = action(async () => {
    const data = await this.editFeedback();
    const text = data && AddonModAssignFeedbackCommentsHandler.getTextFromInputData(data);
    if (text !== undefined && text !== this.comment()!.text) {
      this.comment.set({ text, isSent: false });
      await this.texts.keep(this.assign().id, this.userId(), this.plugin(), text);
    }
  });
}
