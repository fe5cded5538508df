import { Injectable, Injector, inject } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreNavigation } from '@core/navigation/navigation.service';
import { DeviceError, type DeviceProblem } from '@platform/device-error';
import { loadCode, loadNow } from '@platform/load-code';
import { addProtocol } from './add-protocol';
import { CoreConstants } from './constants';
import type { CoreDialogs, CoreQuestionOptions } from './dialogs.service';
import { CoreError } from './error';
import type { CoreDownloadableFile } from './files.records';
import { isConfirmed } from './is-confirmed';
import { CoreLoggerProvider } from './logger.service';
import { parseHtml } from './parse-html';
import { CorePlainError } from './plain-error.service';
import { scrollIntoSight } from './scroll-into-sight';
import { CoreTextUtilsProvider } from './text-utils.service';
import { CoreToast } from './toast.service';
import { CoreUrlUtilsProvider } from './url-utils.service';
import { focusWrongField } from './wrong-field';

export interface CoreLoadingHandle {
  /** The answer can be awaited: then the screen is free again. */
  dismiss(): unknown;
}

const DEVICE_PROBLEMS: Readonly<Record<DeviceProblem, string>> = {
  storagefull: 'core.storagefull',
  storagerefused: 'core.storagerefused',
  windowblocked: 'core.windowblocked',
};

const NAMED_FIELDS = ':is(input, select, textarea)[name]:not([name=""])';
/** Where elements name files. */
const FILE_ATTRIBUTES = ['src', 'href', 'poster', 'data'];
const WITH_FILES = FILE_ATTRIBUTES.map((attribute) => `[${attribute}]`).join();

/**
 * Dialogs, and helpers for elements. Dialogs never fail towards their callers, but for a declined `showConfirm`. Their
 * texts may hold markup.
 */
@Injectable({ providedIn: 'root' })
export class CoreDomUtilsProvider {
  private readonly lang = inject(CoreLangProvider);
  private readonly logger = inject(CoreLoggerProvider).getInstance('CoreDomUtilsProvider');
  private readonly injector = inject(Injector);
  private readonly navigation = inject(CoreNavigation);
  private readonly plainError = inject(CorePlainError);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly toast = inject(CoreToast);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  /** The error dialogs that are open, by their texts. */
  private readonly openErrors = new Map<string, Promise<void>>();

  /**
   * Shows the error's own text when it has one, else the default. Shows nothing of which the user knows. Resolves when
   * the dialog is closed, as those below do.
   */
  async showErrorModalDefault(error: unknown, defaultError: string, needsTranslate = false): Promise<void> {
    if (!CoreError.isKnown(error)) {
      await this.showError(this.getErrorText(error) || defaultError, needsTranslate);
    }
  }

  /** With `closeAfter`, in milliseconds, the dialog closes by itself. */
  async showErrorModal(error: unknown, needsTranslate = false, closeAfter = 0): Promise<void> {
    if (!CoreError.isKnown(error)) {
      const text = this.getErrorText(error) || this.lang.instant('core.whoops');
      await this.showError(text, needsTranslate, closeAfter);
    }
  }

  /** Callers hand on whatever they caught: a text, or a record with the text in `error` or `message`. Empty without one. */
  getErrorText(error: unknown): string {
    if (error instanceof DeviceError) {
      return this.lang.instant(DEVICE_PROBLEMS[error.problem]);
    }
    if (error instanceof TypeError) {
      // A fault of the app, or an answer that is not as it should be. What the browser says of it helps nobody.
      return '';
    }
    const { error: own, message } = Object(error) as { error?: unknown; message?: unknown };
    return [error, own, message].find((text): text is string => typeof text === 'string' && text !== '') ?? '';
  }

  /** The texts show as they stand, with no markup in them. */
  showAlert(title: string, text: string): Promise<void> {
    return this.open((dialogs) => dialogs.inform(title, this.textUtils.escapeLines(text)));
  }

  showAlertTranslated(titleKey: string, textKey: string): Promise<void> {
    return this.showAlert(this.lang.instant(titleKey), this.lang.instant(textKey));
  }

  /**
   * Fails with a `CoreError` of the kind "cancelled" when the user declines.
   *
   * @param confirmText what happens then, as a verb: "Download"
   */
  async showConfirm(text: string, title?: string, confirmText?: string, options?: CoreQuestionOptions): Promise<void> {
    const dialogs = await this.load();
    if (!(await dialogs.ask(text, title, confirmText, options))) {
      throw new CoreError('cancelled', '');
    }
  }

  /** Whether the user agrees to lose something for good. Takes the keys of the question and of its red button. */
  confirmLoss(question: string, verb: string, values?: Readonly<Record<string, unknown>>): Promise<boolean> {
    const text = this.lang.instant(question, values);
    return isConfirmed(this.showConfirm(text, undefined, this.lang.instant(verb), { isLoss: true }));
  }

  /** Whether the user leaves a form and gives up what they have written there. */
  confirmLeaving(): Promise<boolean> {
    const options = { declineText: this.lang.instant('core.stay'), isLoss: true };
    const question = this.lang.instant('core.confirmcanceledit');
    return isConfirmed(this.showConfirm(question, undefined, this.lang.instant('core.leave'), options));
  }

  /**
   * Offers the answers and gives the name of the one that the user taps. Fails with a `CoreError` of the kind "cancelled"
   * when the dialog is closed without one.
   */
  async showChoice<Name extends string>(
    title: string,
    text: string,
    answers: Readonly<Record<Name, string>>,
  ): Promise<Name> {
    const answer = (await (await this.load()).choose(title, text, answers)) as Name;
    if (!Object.hasOwn(answers, answer)) {
      throw new CoreError('cancelled', '');
    }
    return answer;
  }

  /** Blocks the screen until the handle is dismissed. With `mayLeave` the back button still leaves the page. */
  showModalLoading(text?: string, needsTranslate = false, mayLeave = false): CoreLoadingHandle {
    const shown = text ? this.translate(text, needsTranslate) : this.lang.instant('core.loading');
    const done = new AbortController();
    // What opens before the indicator is made lies above it all the same: it may be what the work waits for.
    const place = document.querySelector('ion-app')?.appendChild(new Comment());
    const gone = this.open((dialogs) => dialogs.block(shown, done.signal, place, mayLeave));
    const dismiss = () => {
      done.abort();
      return gone;
    };
    return { dismiss };
  }

  /** A short line that goes by itself, after `duration` milliseconds. */
  showToast(text: string, needsTranslate = false, duration = 3000): void {
    this.toast.tell(this.textUtils.cleanTags(this.translate(text, needsTranslate)), duration);
  }

  /** Leads the user to the first field that is wrong, and answers whether there is one. */
  scrollToInputError(content: Element): boolean {
    const field = focusWrongField(content);
    if (field) {
      scrollIntoSight(field, field.closest('ion-content') ?? content);
    }
    return field !== null;
  }

  /** Scrolls to the first match and answers whether there is one. */
  scrollToElementBySelector(content: Element, selector: string): boolean {
    const element = content.querySelector(selector);
    if (element) {
      scrollIntoSight(element, content);
    }
    return element !== null;
  }

  /** A size as a style takes it: numbers are pixels. */
  formatPixelsSize(size: number | string = ''): string {
    return size === '' || isNaN(Number(size)) ? String(size) : `${size}px`;
  }

  /** Shows a picture over the whole screen. Resolves when it is closed. */
  async viewImage(image: string, title?: string, component?: string, componentId?: string | number): Promise<void> {
    const params = { image, title, component, componentId };
    await this.navigation.openModal('CoreViewerImagePage', params, { fullScreen: true });
  }

  /** Every browser that runs the app can edit formatted text. */
  isRichTextEditorSupported(): boolean {
    return true;
  }

  /** Whether editors start with formatted text, as the user has set it. */
  async isRichTextEditorEnabled(): Promise<boolean> {
    const { CoreConfigProvider } = await loadCode(() => import('./config.service'));
    return (await this.injector.get(CoreConfigProvider).get(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, 1)) === 1;
  }

  /** The value of each named field: that of a checkbox is true or false, that of a radio group the chosen one. */
  getDataFromForm(form: HTMLElement): Record<string, string | boolean> {
    const fields = [...form.querySelectorAll<HTMLInputElement>(NAMED_FIELDS)];
    return Object.fromEntries(
      fields
        .filter(({ type, checked }) => type !== 'radio' || checked)
        .map(({ name, type, checked, value }) => [name, type === 'checkbox' ? checked : value]),
    );
  }

  removeElementFromHtml(html: string, selector: string): string {
    const body = parseHtml(html);
    body.querySelectorAll(selector).forEach((element) => element.remove());
    return body.innerHTML;
  }

  /** The files of the site that the text shows or links to, each once. */
  extractDownloadableFilesFromHtmlAsFakeFileObjects(html: string): CoreDownloadableFile[] {
    const body = parseHtml(html);
    const addresses = [...body.querySelectorAll(WITH_FILES)].flatMap((element) =>
      FILE_ATTRIBUTES.map((attribute) => addProtocol(element.getAttribute(attribute) ?? '')),
    );
    return [...new Set(addresses)]
      .filter((address) => this.urlUtils.isHttpURL(address) && this.urlUtils.isDownloadableUrl(address))
      .map((fileurl) => ({ fileurl, filename: this.getFileName(fileurl), filepath: '/' }));
  }

  /** The text with the addresses of the files that it names by their path beside it. */
  restoreSourcesInHtml(html: string, addresses: ReadonlyMap<string, string>): string {
    const body = parseHtml(html);
    for (const element of body.querySelectorAll(WITH_FILES)) {
      for (const attribute of FILE_ATTRIBUTES) {
        const [path, fragment = ''] = (element.getAttribute(attribute) ?? '').split(/(?=#)/);
        const address = addresses.get(this.textUtils.decodeURIComponent(path).replace(/^\.\//, ''));
        if (address) {
          element.setAttribute(attribute, address + fragment);
        }
      }
    }
    return body.innerHTML;
  }

  private getFileName(address: string): string {
    return this.textUtils.decodeURIComponent(new URL(address).pathname.split('/').at(-1)!);
  }

  /** The same error is shown once, however many callers meet it. */
  private showError(text: string, needsTranslate: boolean, closeAfter?: number): Promise<void> {
    const shown = this.translate(text, needsTranslate);
    const open = this.openErrors.get(shown) ?? this.openError(shown, closeAfter);
    this.openErrors.set(shown, open);
    return open;
  }

  private async openError(text: string, closeAfter?: number): Promise<void> {
    // An error that waits for the network would come when it is over.
    const hasDialogs = await loadNow(() => import('./dialogs.service'));
    await (hasDialogs
      ? this.open((dialogs) => dialogs.inform(this.lang.instant('core.error'), text, closeAfter))
      : this.plainError.tell(this.textUtils.cleanTags(text)));
    this.openErrors.delete(text);
  }

  private async open(show: (dialogs: CoreDialogs) => Promise<void>): Promise<void> {
    try {
      await show(await this.load());
    } catch (error) {
      this.logger.error('A dialog could not be shown', error);
    }
  }

  /** Ionic's dialogs are loaded with the first one that is shown. */
  private async load(): Promise<CoreDialogs> {
    const { CoreDialogs } = await loadCode(() => import('./dialogs.service'));
    return this.injector.get(CoreDialogs);
  }

  private translate(text: string, needsTranslate: boolean): string {
    return needsTranslate ? this.lang.instant(text) : text;
  }
}
