/*
 * Holds the inputs of a page for one picture and the action that closes it; the markup in
 * `image.page.html` works with them. Enlarging is left to `CoreZoomDirective`, so no scale is kept
 * here.
 */
import { Component, inject, input } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreExternalContentDirective } from '@core/directives/external-content';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import { CoreZoomDirective } from './zoom';

/** Shows a picture over the whole screen, where it can be enlarged. */
@Component({
  selector: 'page-core-viewer-image',
  imports: [
    CoreCloseButtonComponent,
    CoreExternalContentDirective,
    CoreIconComponent,
    CorePageHeaderComponent,
    CoreTranslatePipe,
    CoreZoomDirective,
    IonButton,
    IonContent,
  ],
  templateUrl: './image.page.html',
  styleUrl: './image.page.scss',
})
export class CoreViewerImagePage {
  readonly title = input<string>();
  readonly image = input('');
  /**
   * Undefined unless passed, like `title` and `componentId`, whereas `image` starts as an empty
   * string.
   */
  readonly component = input<string>();
  readonly componentId = input<string | number>();

  private readonly modal = inject(CoreModal);

  /**
   * Templates reach protected members but not private ones, so the page is closed through this and
   * not through `modal`.
   */
  protected readonly closeModal = action(() => this.modal.close());
}
