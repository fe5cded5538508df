/*
 * Puts a title, one formatted text and a row for each file on a page that its opener fills through
 * inputs. The close button runs closeModal, which hands over to CoreModal. The same component and
 * componentId go to the text and to the file rows, so a change to either input reaches both.
 */
import { Component, inject, input } from '@angular/core';
import { CoreFileComponent } from '@core/components/file/file';
import { CoreFormatTextDirective } from '@core/directives/format-text';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import type { CoreFileEntry } from '@core/services/files.records';
import { IonContent } from '@ionic/angular/ion-content';

/** Shows a long text over the whole screen. */
@Component({
  selector: 'page-core-viewer-text',
  imports: [CoreCloseButtonComponent, CoreFileComponent, CoreFormatTextDirective, CorePageHeaderComponent, IonContent],
  template: `
    <core-page-header>
      {{ title() }}
      <core-close-button end (click)="closeModal()" />
    </core-page-header>
    <ion-content>
      <div class="core-column-reading" tabindex="0">
        <core-format-text [text]="content()" [component]="component()" [componentId]="componentId()" />
        @for (file of files(); track $index) {
          <core-file [file]="file" [component]="component()" [componentId]="componentId()" />
        }
      </div>
    </ion-content>
  `,
})
export class CoreViewerTextPage {
  readonly title = input('');
  readonly content = input('');
  readonly component = input<string>();
  readonly componentId = input<string | number>();
  readonly files = input<readonly CoreFileEntry[]>();

  private readonly modal = inject(CoreModal);

  protected readonly closeModal = action(() => this.modal.close());
}
