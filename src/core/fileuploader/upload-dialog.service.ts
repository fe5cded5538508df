import { Injectable, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreBackButton } from '@core/navigation/back-button.service';
import { AlertController } from '@ionic/angular/alert-controller';
import type { CoreUploadOptions } from './fileuploader.records';

/** In milliseconds. */
const PATIENCE = 1000;
/** The role of the button. Whoever goes back only closes the dialog. */
const STOP = 'stop';

/** Shows how far an upload is, and lets the user stop it. */
@Injectable({ providedIn: 'root' })
export class CoreUploadDialog {
  private readonly alerts = inject(AlertController);
  private readonly backButton = inject(CoreBackButton);
  private readonly lang = inject(CoreLangProvider);

  /**
   * The upload does not wait for the dialog: until it has kept what was chosen, a reload would lose that.
   *
   * @param onClosed runs when the screen is free again, which may be long before the upload ends
   */
  async follow<Result>(
    upload: (options: CoreUploadOptions) => Promise<Result>,
    onClosed?: () => unknown,
  ): Promise<Result> {
    const stopped = new AbortController();
    const opening = this.open(stopped, onClosed);
    const onProgress = (done: number) => void opening.then((dialog) => (dialog.message = this.write(done)));
    try {
      return await upload({ signal: stopped.signal, onProgress });
    } finally {
      await (await opening).dismiss();
    }
  }

  /** For a form, which says by itself that it sends: only files that take long have the dialog. */
  async followLong<Result>(upload: (options: CoreUploadOptions) => Promise<Result>): Promise<Result> {
    const stopped = new AbortController();
    let part = 0;
    let timer: ReturnType<typeof setTimeout> | undefined;
    let opening: Promise<HTMLIonAlertElement> | undefined;
    const show = async () => {
      const dialog = await (opening ??= this.open(stopped));
      dialog.message = this.write(part);
    };
    const onProgress = (done: number) => {
      part = done;
      timer ??= setTimeout(show, PATIENCE);
      void (opening && show());
    };
    try {
      return await upload({ signal: stopped.signal, onProgress });
    } finally {
      clearTimeout(timer);
      await (await opening)?.dismiss();
    }
  }

  private async open(stopped: AbortController, onClosed?: () => unknown): Promise<HTMLIonAlertElement> {
    const dialog = await this.alerts.create({
      header: this.lang.instant('core.fileuploader.uploading'),
      message: this.write(0),
      backdropDismiss: false,
      buttons: [{ text: this.lang.instant('core.cancel'), role: STOP }],
    });
    void dialog.onWillDismiss().then(({ role }) => {
      if (role === STOP) {
        stopped.abort();
      }
      onClosed?.();
    });
    this.backButton.opened();
    await dialog.present();
    return dialog;
  }

  private write(done: number): string {
    return this.lang.instant('core.percentagenumber', { $a: Math.floor(done * 100) });
  }
}
