import { Component, input, output } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { IonButton } from '@ionic/angular/ion-button';

/** Leads to the pages of questions before and after the one that shows. */
@Component({
  selector: 'addon-mod-quiz-page-arrows',
  imports: [CoreIconComponent, CoreTranslatePipe, IonButton],
  template: `
    @for (arrow of arrows; track arrow.text) {
      @if (arrow.page() !== undefined) {
        <ion-button
          fill="clear"
          [class.next]="arrow.page === next"
          [title]="arrow.text | translate"
          [attr.aria-label]="arrow.text | translate"
          [disabled]="disabled()"
          (click)="turned.emit(arrow.page()!)"
        >
          <core-icon slot="icon-only" [name]="arrow.icon" />
        </ion-button>
      }
    }
  `,
  styles: `
    :host {
      display: flex;
    }

    .next {
      margin-inline-start: auto;
    }
  `,
})
export class AddonModQuizPageArrowsComponent {
  /** Missing on the first page. */
  readonly previous = input<number>();
  readonly next = input<number>();
  readonly disabled = input(false);
  /** The page to show. */
  readonly turned = output<number>();

  protected readonly arrows = [
    { page: this.previous, icon: 'arrow-back', text: 'core.previous' },
    { page: this.next, icon: 'arrow-forward', text: 'core.next' },
  ];
}
