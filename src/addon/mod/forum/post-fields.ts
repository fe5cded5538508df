import { Component, effect, input } from '@angular/core';
import { FormControl } from '@angular/forms';
import type { Forum } from '@contract/forum';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreRichTextEditorComponent } from '@core/components/rich-text-editor/rich-text-editor';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { LONGEST_TITLE } from '@core/services/lengths';
import { AddonModForumProvider } from './forum.service';
import type { AddonModForumPostForm } from './post-form';

/** Subject, message and, where the forum takes them, files. */
@Component({
  selector: 'addon-mod-forum-post-fields',
  imports: [CoreAttachmentsComponent, CoreInputErrorsComponent, CoreRichTextEditorComponent, CoreTranslatePipe],
  template: `
    <div>
      <label class="core-field">
        <span>{{ 'addon.mod_forum.subject' | translate }}</span>
        <input
          #subject
          name="subject"
          [value]="form().text().subject"
          (input)="form().change({ subject: subject.value })"
        />
      </label>
      <core-input-errors [typed]="form().text().subject" [longest]="longest" />
    </div>
    <div class="core-field">
      <span>{{ 'addon.mod_forum.message' | translate }}</span>
      <core-rich-text-editor
        [name]="name()"
        [control]="control"
        [placeholder]="'addon.mod_forum.message' | translate"
        [component]="component"
        [componentId]="forum()?.cmid"
        (contentChanged)="form().change({ message: $event })"
      />
    </div>
    <ng-content />
    @if (canAttach() && forum()?.maxattachments; as maximum) {
      <core-attachments
        allowOffline
        [files]="form().files"
        [maxSize]="forum()!.maxbytes"
        [maxSubmissions]="maximum"
        [component]="component"
        [componentId]="forum()!.cmid"
      />
    }
  `,
  styles: ':host { display: contents; }',
})
export class AddonModForumPostFieldsComponent {
  readonly form = input.required<AddonModForumPostForm>();
  /** Of the editor. */
  readonly name = input.required<string>();
  readonly forum = input<Forum>();
  readonly canAttach = input(true);

  protected readonly component = AddonModForumProvider.COMPONENT;
  protected readonly longest = LONGEST_TITLE;
  protected readonly control = new FormControl<string | null>(null);

  constructor() {
    effect(() => {
      const { message } = this.form().text();
      if (message !== this.control.value) {
        this.control.setValue(message);
      }
    });
  }
}
