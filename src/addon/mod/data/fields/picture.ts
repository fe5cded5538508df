import { Component, computed } from '@angular/core';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A picture, which leads from the list to its entry. */
@Component({
  selector: 'addon-mod-data-field-picture',
  imports: [CoreExternalContentDirective],
  template: `
    @if (imageUrl(); as url) {
      @if (mode() === 'list') {
        <button type="button" [title]="title()" (click)="gotoEntry.emit(entryId())">
          <img
            core-external-content
            [alt]="title() || field().name"
            [src]="url"
            [component]="component"
            [componentId]="componentId()"
          />
        </button>
      } @else {
        <img
          core-external-content
          [alt]="title()"
          [title]="title()"
          [src]="url"
          [component]="component"
          [componentId]="componentId()"
          [attr.width]="field().width || null"
          [attr.height]="field().height || null"
        />
      }
    }
  `,
  styles: `
    button {
      display: block;
      width: 100%;
      padding: 0;
      border: 0;
      background: none;
      cursor: pointer;
    }

    img {
      display: block;
      max-width: 100%;
      height: auto;
    }

    button img {
      width: 100%;
    }
  `,
})
export class AddonModDataFieldPictureComponent extends AddonModDataFieldBaseComponent {
  protected readonly imageUrl = computed(() => this.value()?.files?.[0]?.fileurl);
  protected readonly title = computed(() => this.value()?.alttext ?? '');
}
