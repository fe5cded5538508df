import { Injectable, inject } from '@angular/core';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreError } from '@core/services/error';
import { CoreEventsProvider } from '@core/services/events.service';
import { limit } from '@core/services/limit';
import { CoreTaps } from '@core/services/taps.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { Windows } from '@platform/windows';
import { CoreContentHost } from './content-host.service';
import { offerFile } from './offer-file';
import { CorePackageFiles } from './package-files.service';
import type { CorePackagePage } from './package-page';

export interface CorePackageListener {
  /** Runs each time that a page of the package has loaded into the frame. */
  loaded(): unknown;
  /** The package cannot be shown, or not any longer. */
  failed(error: CoreError): unknown;
}

/** More than any package needs. Counted over one second. */
const MOST_MESSAGES = 2000;

/**
 * Runs packages on the content host, which gets nothing but one port. Their scripts can reach that port, so each message
 * is taken for hostile.
 */
@Injectable({ providedIn: 'root' })
export class CorePackages {
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly host = inject(CoreContentHost);
  private readonly files = inject(CorePackageFiles);
  private readonly lang = inject(CoreLangProvider);
  private readonly links = inject(CoreLinkOpener);
  private readonly sites = inject(CoreSitesProvider);
  private readonly taps = inject(CoreTaps);
  private readonly windows = inject(Windows);

  /**
   * Shows the page in a frame with an address of the content host. `gone` tells that the frame was taken away: the
   * listener hears nothing more, the package's objects do.
   */
  async open(
    frame: HTMLIFrameElement,
    page: CorePackagePage,
    gone: AbortSignal,
    listener: CorePackageListener,
  ): Promise<void> {
    const caller: CorePackageListener = {
      loaded: () => gone.aborted || listener.loaded(),
      failed: (error) => gone.aborted || listener.failed(error),
    };
    try {
      const [texts, isNewSession] = await Promise.all([
        this.readTexts(page),
        !page.isAlone && this.host.admit(gone, this.nameAccount()),
        this.host.whenReady(frame, gone),
      ]);
      const { port1, port2 } = new MessageChannel();
      this.serve(port1, frame, page, caller);
      const objects = (page.objects ?? []).map(({ name, create, data }) => ({ name, create: String(create), data }));
      const labels = { close: this.lang.instant('core.close'), missing: this.lang.instant('core.notloaded') };
      frame.contentWindow?.postMessage({ page: page.page, isNewSession, texts, objects, labels }, this.host.origin, [
        port2,
      ]);
    } catch {
      caller.failed(this.createError('core.errorloadingcontent'));
    }
  }

  /** Not by its id: what names that is deleted with the account at once, before the content host has heard of it. */
  private nameAccount(): string {
    const site = this.sites.getCurrentSite();
    return `${site?.getURL()} ${site?.getUserId()}`;
  }

  /**
   * The port stays open when the frame goes: packages save their last values then. Once another account is signed in
   * that is all that it is good for.
   */
  private serve(
    port: MessagePort,
    frame: HTMLIFrameElement,
    page: CorePackagePage,
    listener: CorePackageListener,
  ): void {
    const isTooMuch = limit(MOST_MESSAGES);
    const stop = () => {
      port.close();
      // At once: while more keeps coming no change shows.
      frame.remove();
      listener.failed(this.createError('core.contentstopped'));
    };
    const siteId = this.sites.getCurrentSiteId();
    port.onmessage = (event: HostMessage) => {
      const [reply] = event.ports;
      if (isTooMuch()) {
        stop();
        return;
      }
      const { file, open, document, loaded, object, message } = Object(event.data) as Readonly<Record<string, unknown>>;
      if (object !== undefined) {
        const isFine = page.objects?.find(({ name }) => name === object)?.onMessage(message);
        if (isFine === false) {
          stop();
        }
      } else if (siteId !== this.sites.getCurrentSiteId()) {
        reply?.postMessage(undefined);
      } else if (typeof file === 'string' && reply) {
        void this.sendFile(file, reply, page, listener);
      } else if (loaded === true) {
        listener.loaded();
      } else if (typeof open === 'string' && wasTapped(frame, event)) {
        void this.openOutside(open);
      } else if (typeof document === 'string' && !page.isAlone && wasTapped(frame, event)) {
        void this.openDocument(document, page);
      }
    };
  }

  private async sendFile(
    path: string,
    reply: MessagePort,
    page: CorePackagePage,
    listener: CorePackageListener,
  ): Promise<void> {
    const isFirst = path === page.page.split(/[?#]/)[0];
    const file = isFirst || !page.isAlone ? await this.files.find(page, path) : undefined;
    if (file) {
      offerFile(file, reply);
    } else {
      reply.postMessage(undefined);
    }
    if (isFirst && !file) {
      listener.failed(this.createError(page.siteFolder ? 'core.errorloadingcontent' : 'core.notloaded'));
    }
  }

  /**
   * Opens a document in a window of its own. Whatever the package says it is: the browser takes it for a PDF and for nothing
   * else.
   *
   * @param path as it stands in an address
   */
  async openDocument(path: string, page: CorePackagePage): Promise<void> {
    const read = async () => {
      const file = await this.files.find(page, path.split(/[?#]/)[0]);
      if (!file) {
        throw this.createError('core.errorloadingcontent');
      }
      return URL.createObjectURL(new Blob([file], { type: 'application/pdf' }));
    };
    try {
      const address = read();
      const { closed, close } = await this.windows.openLater(address);
      const ending = this.events.on(CoreEventsProvider.LOGOUT, close);
      void closed.then(async () => {
        ending.off();
        URL.revokeObjectURL(await address);
      });
    } catch (error) {
      await this.domUtils.showErrorModalDefault(error, 'core.linknotopened', true);
    }
  }

  /** Opens nothing of the app itself. */
  private async openOutside(address: string): Promise<void> {
    const isOwn = !URL.canParse(address) || [location.origin, this.host.origin].includes(new URL(address).origin);
    if (!isOwn) {
      this.taps.lead('outside');
      await this.links.open(address, { autoLogin: true });
    }
  }

  private async readTexts({ folder, isAlone }: CorePackagePage): Promise<Map<string, Blob>> {
    return folder && !isAlone ? this.files.readTexts(folder) : new Map();
  }

  private createError(key: string): CoreError {
    return new CoreError('local', this.lang.instant(key));
  }
}

interface HostMessage extends MessageEvent {
  /** Of the page that sent it. Only Chromium tells, and there it cannot be forged. */
  readonly userActivation?: UserActivation | null;
}

/**
 * Whether the user sees this very frame and has just tapped in it. Elsewhere than in Chromium a tap anywhere counts while the
 * frame has the focus, which comes with a tap. Not every browser knows of taps.
 */
function wasTapped(frame: HTMLIFrameElement, message: HostMessage): boolean {
  const place = frame.getRootNode();
  if (!(place instanceof ShadowRoot) || place.host.closest('[inert]')) {
    return false;
  }
  return 'userActivation' in message
    ? !!message.userActivation?.isActive
    : place.activeElement === frame && navigator.userActivation?.isActive !== false;
}
