/*
 * Shows the files of a field, or lets the user attach one while an entry is edited. Editing works
 * on the list in the form's control, whereas showing reads the value of the entry, where files
 * still on the device and files of the site can both occur and need different components.
 */
import { Component } from '@angular/core';
import { CoreAttachmentsComponent } from '@core/components/attachments/attachments';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreLocalFileComponent } from '@core/components/local-file/local-file';
import { isLocalEntry } from '@core/services/file-entries';
import { AddonModDataFieldBaseComponent } from './field-base';

@Component({
  selector: 'addon-mod-data-field-file',
  imports: [CoreAttachmentsComponent, CoreFileComponent, CoreLocalFileComponent],
  template: `
    @if (isEditMode()) {
      <core-attachments
        allowOffline
        maxSubmissions="1"
        [files]="control().value"
        [maxSize]="field().maxSizeBytes"
        [component]="component"
        [componentId]="componentId()"
      />
    } @else {
      @for (file of value()?.files; track $index) {
        @if (isLocal(file)) {
          <core-local-file [file]="file" />
        } @else {
          <core-file alwaysDownload [file]="file" [component]="component" [componentId]="componentId()" />
        }
      }
    }
  `,
  // A cell of the site's table would leave no room for the name.
  styles: ':is(core-file, core-local-file) { min-width: min(14rem, 50vw); }',
})
export class AddonModDataFieldFileComponent extends AddonModDataFieldBaseComponent {
  /**
   * A template reaches only members of its class, so the imported function is made one. It is
   * asked for each file.
   */
  protected readonly isLocal = isLocalEntry;
}
