/*
 * Shows the fields of an answer with buttons to post it, to cancel and, while one is being edited,
 * to discard it. The state and the work lie in the injected AddonModForumReply; the component
 * binds to its signals and calls its actions. Once rendered, it moves the focus into the text and
 * scrolls the form into view.
 */
import { Component, ElementRef, afterNextRender, inject, untracked } from '@angular/core';
import { CoreSendsByButtonDirective } from '@core/directives/sends-by-button';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { scrollIntoSight } from '@core/services/scroll-into-sight';
import { IonButton } from '@ionic/angular/ion-button';
import { AddonModForumPostFieldsComponent } from '../post-fields';
import { AddonModForumReply } from './reply.service';

/** The form for an answer, below the post to which it belongs. */
@Component({
  selector: 'addon-mod-forum-reply',
  imports: [AddonModForumPostFieldsComponent, CoreSendsByButtonDirective, CoreTranslatePipe, IonButton],
  template: `
    <form core-sends-by-button class="core-form">
      <addon-mod-forum-post-fields
        [name]="'mod_forum_reply_' + reply.replyingTo()"
        [form]="form"
        [forum]="reply.place()?.forum"
      />
      <div class="core-actions">
        <ion-button [disabled]="!form.canPost() || reply.reply.running()" (click)="reply.reply()">
          {{ 'addon.mod_forum.posttoforum' | translate }}
        </ion-button>
        <ion-button fill="clear" (click)="reply.cancel()">{{ 'core.cancel' | translate }}</ion-button>
        @if (reply.isEditing()) {
          <ion-button fill="clear" color="danger" [disabled]="reply.discard.running()" (click)="reply.discard()">
            {{ 'core.discard' | translate }}
          </ion-button>
        }
      </div>
    </form>
  `,
  styles: `
    :host {
      display: block;
      margin-top: var(--space-4);
    }
  `,
})
export class AddonModForumReplyComponent {
  protected readonly reply = inject(AddonModForumReply);
  /**
   * Read once and untracked, so that a reactive context which creates the component does not come
   * to depend on it. The service must hold a form by then, and the component keeps this one for
   * its whole life.
   */
  protected readonly form = untracked(this.reply.form)!;

  constructor() {
    const element: HTMLElement = inject(ElementRef).nativeElement;
    // The fields are in the DOM only after the template has rendered, so the query would find
    // nothing in the constructor itself.
    afterNextRender(() => {
      // The editor has two fields. The hidden one takes no focus.
      const fields = element.querySelectorAll<HTMLElement>('.core-rte-editor, textarea');
      // Without preventScroll the browser would jump to the field on its own, before the whole
      // form is scrolled to.
      fields.forEach((field) => field.focus({ preventScroll: true }));
      scrollIntoSight(element, element.closest('ion-content')!);
    });
  }
}
