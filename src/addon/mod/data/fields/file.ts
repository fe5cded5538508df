import { Component } from '@angular/core';
import { CoreFileComponent } from '@core/components/file/file';
import { AddonModDataFieldBaseComponent } from './field-base';

@Component({
  selector: 'addon-mod-data-field-file',
  imports: [CoreFileComponent],
  template: `
    @for (file of value()?.files; track file.fileurl) {
      <core-file alwaysDownload [file]="file" [component]="component" [componentId]="componentId()" />
    }
  `,
})
export class AddonModDataFieldFileComponent extends AddonModDataFieldBaseComponent {}
