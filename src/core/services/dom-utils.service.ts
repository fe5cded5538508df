import { Injectable } from '@angular/core';

export interface CoreLoadingHandle {
  dismiss(): void;
}

/** Dialogs, and helpers for elements. Dialogs never fail towards their callers, but for a declined `showConfirm`. */
@Injectable({ providedIn: 'root' })
export class CoreDomUtilsProvider {
  /** Shows the error's own text when it has one, else the default. Shows nothing for a cancelled question. */
  showErrorModalDefault(error: unknown, defaultError: string, needsTranslate?: boolean): Promise<void> {
    throw new Error(`not built ${error} ${defaultError} ${needsTranslate}`);
  }

  /** With `closeAfter`, in milliseconds, the dialog closes by itself. */
  showErrorModal(error: unknown, needsTranslate?: boolean, closeAfter?: number): Promise<void> {
    throw new Error(`not built ${error} ${needsTranslate} ${closeAfter}`);
  }

  showAlert(title: string, text: string): Promise<void> {
    throw new Error(`not built ${title} ${text}`);
  }

  showAlertTranslated(titleKey: string, textKey: string): Promise<void> {
    throw new Error(`not built ${titleKey} ${textKey}`);
  }

  /** Fails with a `CoreError` of the kind "cancelled" when the user declines. */
  showConfirm(text: string, title?: string, confirmText?: string): Promise<void> {
    throw new Error(`not built ${text} ${title} ${confirmText}`);
  }

  /** Blocks the screen until the handle is dismissed. */
  showModalLoading(text?: string, needsTranslate?: boolean): CoreLoadingHandle {
    throw new Error(`not built ${text} ${needsTranslate}`);
  }

  showToast(text: string, needsTranslate?: boolean, duration = 3000): Promise<void> {
    throw new Error(`not built ${text} ${needsTranslate} ${duration}`);
  }
}
