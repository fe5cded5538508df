import { Component, input } from '@angular/core';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreUserLinkDirective } from './user-link';

/** The picture of a user, which opens their profile. Whoever shows it gives its size. */
@Component({
  selector: 'core-user-picture',
  imports: [CoreExternalContentDirective, CoreTranslatePipe, CoreUserLinkDirective],
  template: `
    <button type="button" core-user-link [userId]="userId()" [courseId]="courseId()">
      <img core-external-content [src]="src()" [alt]="'core.pictureof' | translate: { $a: name() }" />
    </button>
  `,
  styles: `
    :host {
      display: contents;
    }

    button {
      flex: none;
      padding: 0;
      border: 0;
      border-radius: 50%;
      background: none;
      cursor: pointer;
    }
  `,
})
export class CoreUserPictureComponent {
  readonly userId = input.required<number>();
  /** The course from which the user is seen. */
  readonly courseId = input<number>();
  readonly src = input<string>();
  /** Of the user. */
  readonly name = input<string>();
}
