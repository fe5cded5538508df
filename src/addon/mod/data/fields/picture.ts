/*
 * Shows one picture with its alternative text, or lets the user attach an image and describe it
 * while an entry is edited. In the list the picture is a button that emits the id of the entry;
 * elsewhere it is a plain image in the size that the field sets. Image and description are two
 * controls of the form, but both come from a single value when shown.
 */
import { Component, computed, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { isLocalEntry } from '@core/services/file-entries';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A picture, which leads from the list to its entry. */
@Component({
  selector: 'addon-mod-data-field-picture',
  imports: [CoreAttachmentsComponent, CoreExternalContentDirective, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (isEditMode()) {
      <core-attachments
        allowOffline
        maxSubmissions="1"
        acceptedTypes="image"
        [files]="control().value"
        [maxSize]="field().maxSizeBytes"
        [component]="component"
        [componentId]="componentId()"
      />
      <label class="core-field">
        <span>{{ 'addon.mod_data.alttext' | translate }}</span>
        <input [formControl]="alternative()" />
      </label>
    } @else if (imageUrl(); as url) {
      @if (mode() === 'list') {
        <button type="button" [title]="title()" (click)="gotoEntry.emit(entryId())">
          <img
            core-external-content
            fallback="assets/img/files/image.png"
            [alt]="title() || field().name"
            [src]="url"
            [component]="component"
            [componentId]="componentId()"
          />
        </button>
      } @else {
        <img
          core-external-content
          fallback="assets/img/files/image.png"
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
    .core-field {
      margin-top: var(--space-4);
    }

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
  /**
   * Undefined without a file, and then the template shows nothing. Only the first file counts, as
   * the form accepts no more than one. A picture still on the device has no address on the site,
   * so its own URL is used.
   */
  protected readonly imageUrl = computed(() => {
    const file = this.value()?.files?.[0];
    return file && (isLocalEntry(file) ? file.toURL() : file.fileurl);
  });
  /**
   * Empty where nobody described the picture. In the list the name of the field then serves as the
   * alternative text, because the button would have no name otherwise.
   */
  protected readonly title = computed(() => this.value()?.alttext ?? '');
  protected readonly alternative = signal(new FormControl());

  /**
   * Needs both steps: the base method provides the control with the files, and the second one
   * holds the description, under the suffix that matches the part "alttext" of the entry's values.
   */
  protected override init(): void {
    super.init();
    this.alternative.set(this.addControl('_alttext'));
  }
}
