import {
  Component,
  DestroyRef,
  ElementRef,
  OnInit,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';
import { CoreEmptyBoxComponent } from '@core/components/empty-box';
import { CoreLinkOpener } from '@core/contentlinks/link-opener.service';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreContentHost } from '@core/packages/content-host.service';
import { findPackagePage } from '@core/packages/package-page';
import type { CorePackage } from '@core/packages/package.records';
import { CorePackages } from '@core/packages/packages.service';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { CoreUrlUtilsProvider } from '@core/services/url-utils.service';
import { CoreSitesProvider } from '@core/sites/sites.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonSpinner } from '@ionic/angular/ion-spinner';
import { isLocalFile } from '@platform/files/local-address';
import { Network } from '@platform/network';
import { FILE_RIGHTS, PACKAGE_RIGHTS, PAGE_RIGHTS, createFrame } from './create-frame';
import { CoreFrameFocus } from './frame-focus.service';

/** How often a frame that does not show may take the focus from a field. Some packages do so with each of their pages. */
const PARDONS = 3;

/**
 * Shows a page of the web, a file on this device, or a page of a package. Files and packages run on the content host,
 * never on the app's own origin. Documents open in a window of their own.
 */
@Component({
  selector: 'core-iframe',
  imports: [CoreEmptyBoxComponent, CoreTranslatePipe, IonButton, IonSpinner],
  templateUrl: './iframe.html',
  styleUrl: './iframe.scss',
  host: { '[style.width]': 'width()', '[style.height]': 'height()' },
})
export class CoreIframeComponent implements OnInit {
  /** How long the frame stays hidden when its page never loads, in milliseconds. */
  static readonly IFRAME_TIMEOUT = 15_000;

  readonly src = input('');
  /** What the page belongs to. Without it a file on this device reaches no other one. */
  readonly package = input<CorePackage>();
  readonly iframeWidth = input<number | string>();
  readonly iframeHeight = input<number | string>();
  /** The frame, each time that it has loaded. A component that began with a file on this device does not tell. */
  readonly loaded = output<HTMLIFrameElement>();

  private readonly destroyRef = inject(DestroyRef);
  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly focus = inject(CoreFrameFocus);
  private readonly host = inject(CoreContentHost);
  private readonly lang = inject(CoreLangProvider);
  private readonly links = inject(CoreLinkOpener);
  private readonly network = inject(Network);
  private readonly packages = inject(CorePackages);
  private readonly sites = inject(CoreSitesProvider);
  private readonly textUtils = inject(CoreTextUtilsProvider);
  private readonly urlUtils = inject(CoreUrlUtilsProvider);
  private readonly place = viewChild<ElementRef<HTMLElement>>('place');
  private readonly page = computed(() => findPackagePage(this.src(), this.package(), this.sites.getCurrentSite()));
  private tellsLoaded = true;

  protected readonly loading = signal(true);
  /**
   * The name of a PDF, which no frame shows: browsers refuse it in a sandbox, and without one its links lead the app itself
   * to any page.
   */
  protected readonly documentName = computed(() => {
    const [name] = /[^/]+\.pdf$/i.exec(this.src().split(/[?#]/)[0]) ?? [''];
    return this.textUtils.decodeURIComponent(name);
  });
  protected readonly openDocument = action(() => {
    const page = this.page();
    return page ? this.packages.openDocument(page.page, page) : this.links.open(this.src(), { autoLogin: true });
  });
  protected readonly width = computed(() => this.domUtils.formatPixelsSize(this.iframeWidth()) || '100%');
  protected readonly height = computed(() => this.domUtils.formatPixelsSize(this.iframeHeight()) || '100%');
  /** Whether there was a network since the address is known. What was loaded stays when it goes. */
  private readonly wasOnline = linkedSignal<{ src: string; isOnline: boolean }, boolean>({
    source: () => ({ src: this.src(), isOnline: this.network.online() }),
    computation: ({ src, isOnline }, previous) => isOnline || (previous?.source.src === src && previous.value),
  });
  protected readonly problem = linkedSignal(() => this.findProblem(this.wasOnline()));

  constructor() {
    // A new frame for each address: the browser's back button would lead through those of an old one.
    effect((onCleanup) => {
      const place = this.place()?.nativeElement;
      if (place && this.src() && !this.problem() && !this.documentName()) {
        const gone = new AbortController();
        onCleanup(() => gone.abort());
        this.fill(place, gone.signal);
      }
    });
  }

  ngOnInit(): void {
    this.tellsLoaded = !this.urlUtils.isHttpURL(this.src()) || !isLocalFile(this.src());
    this.loading.set(this.tellsLoaded);
    const timer = setTimeout(() => this.loading.set(false), CoreIframeComponent.IFRAME_TIMEOUT);
    this.destroyRef.onDestroy(() => clearTimeout(timer));
  }

  private fill(place: HTMLElement, gone: AbortSignal): void {
    const page = this.page();
    const address = page ? this.host.createAddress(page.isAlone) : this.src();
    const packageRights = page?.isAlone ? FILE_RIGHTS : PACKAGE_RIGHTS;
    const frame = createFrame(address, this.lang.instant('core.embeddedpage'), page ? packageRights : PAGE_RIGHTS);
    gone.addEventListener('abort', () => frame.remove());
    if (page) {
      void this.packages.open(frame, page, gone, {
        loaded: () => this.show(frame),
        failed: ({ error }) => this.problem.set(error),
      });
    } else {
      frame.addEventListener('load', () => this.show(frame));
      frame.addEventListener('error', () => this.showError());
    }
    let pardons = PARDONS;
    const tookField = () => {
      if (!pardons--) {
        // At once: it would take the focus again before the next change shows.
        frame.remove();
        this.problem.set(this.lang.instant('core.errorinsitecontent'));
      }
    };
    this.focus.watch(place, { isTrusted: true, tookField });
    // Windows and frames of others see each frame that stands in the document itself.
    (place.shadowRoot ?? place.attachShadow({ mode: 'open' })).append(frame);
  }

  private show(frame: HTMLIFrameElement): void {
    this.loading.set(false);
    if (this.tellsLoaded) {
      this.loaded.emit(frame);
    }
  }

  private showError(): void {
    this.loading.set(false);
    void this.domUtils.showErrorModal('core.errorloadingcontent', true);
  }

  /** Without a network the browser would show a page of its own, for good. */
  private findProblem(wasOnline: boolean): string {
    if (!this.src() || this.page() || (this.isForeignPage() && wasOnline)) {
      return '';
    }
    return this.lang.instant(this.isForeignPage() ? 'core.networkerrormsg' : 'core.errorloadingcontent');
  }

  /** A page of the app's own origin could read what the app keeps. */
  private isForeignPage(): boolean {
    return this.urlUtils.isHttpURL(this.src()) && new URL(this.src()).origin !== location.origin;
  }
}
