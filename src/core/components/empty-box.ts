import { Component, input } from '@angular/core';
import { CoreIconComponent } from './icon';

/** Says that there is nothing to show, with an icon or a picture. Without them it is an ordinary line of text. */
@Component({
  selector: 'core-empty-box',
  imports: [CoreIconComponent],
  template: `
    @if (icon()) {
      <core-icon [name]="icon()" />
    } @else if (image()) {
      <img alt="" [src]="image()" />
    }
    @if (message()) {
      <p>{{ message() }}</p>
    }
    <ng-content />
  `,
  styleUrl: './empty-box.scss',
  host: { '[class.core-empty-box-inline]': '!icon() && !image()' },
})
export class CoreEmptyBoxComponent {
  readonly message = input('');
  readonly icon = input('');
  readonly image = input('');
}
