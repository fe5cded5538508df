import { Component, computed, inject, input, output } from '@angular/core';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import type { CoreWriting } from '@core/sync/writing';
import { IonButton } from '@ionic/angular/ion-button';
import { CoreNoteComponent } from '../note/note';
import { CoreWordsComponent } from './words';

/** Offers what was typed over an earlier version of the item, above the form that shows the newer one. */
@Component({
  selector: 'core-older-draft',
  imports: [CoreNoteComponent, CoreTranslatePipe, CoreWordsComponent, IonButton],
  template: `
    @if (writing().older(); as draft) {
      <core-note kind="warning">
        <p>{{ 'core.olderdraft' | translate }}</p>
        <core-words [words]="words()" />
        <div class="core-actions">
          <ion-button size="small" [disabled]="take.running()" (click)="take()">
            {{ 'core.usedraft' | translate }}
          </ion-button>
          <ion-button size="small" fill="clear" color="danger" [disabled]="drop.running()" (click)="drop()">
            {{ 'core.discard' | translate }}
          </ion-button>
        </div>
      </core-note>
    }
  `,
  // Forms leave no room for it while there is none.
  styles: ':host { display: contents; }',
})
export class CoreOlderDraftComponent<Row extends object> {
  readonly writing = input.required<CoreWriting<Row>>();
  /** The row with which the form began. */
  readonly original = input.required<Row>();
  /** The form shows it from now on. */
  readonly taken = output<Row>();

  private readonly domUtils = inject(CoreDomUtilsProvider);

  protected readonly words = computed(() => this.writing().sync.describe(this.writing().older()!));

  protected readonly take = action(async () => this.taken.emit(await this.writing().takeOlder(this.original())));
  protected readonly drop = action(async () => {
    if (await this.domUtils.confirmLoss('core.areyousure', 'core.discard')) {
      await this.writing().dropOlder();
    }
  });
}
