import {
  Component,
  DestroyRef,
  type OnInit,
  type OutputEmitterRef,
  computed,
  inject,
  input,
  output,
  signal,
  viewChild,
} from '@angular/core';
import type { SitePluginContent } from '@contract/plugins';
import { CoreCompileHtmlComponent } from '@core/components/compile-html/compile-html';
import { CoreLoadingComponent } from '@core/components/loading';
import { CoreNavController } from '@core/navigation/nav-controller';
import { action } from '@core/services/action';
import { CoreContent } from '@core/services/content';
import { CoreSiteHandlers } from '@core/sites/site-handlers.service';
import { CoreSitePluginsProvider } from './siteplugins.service';

/**
 * Shows what a function of a plug-in answers. Its template finds the values of the answer, those of `initResult` and
 * `data`, and two functions: `refreshContent()` reads it anew, `openContent('plugin.lunch.diet', 'showDiet', {})` opens a
 * page with that title and what another function answers.
 */
@Component({
  selector: 'core-site-plugins-plugin-content',
  imports: [CoreCompileHtmlComponent, CoreLoadingComponent],
  template: `
    <core-loading class="core-loading-center" [hideUntil]="dataLoaded()" [reading]="answer.reading">
      @if (content(); as text) {
        <core-compile-html [text]="text" [javascript]="javascript()" [jsData]="jsData()" />
      }
    </core-loading>
  `,
  styles: ':host { display: block; }',
})
export class CoreSitePluginsPluginContentComponent implements OnInit {
  /** Name of the plug-in. */
  readonly component = input.required<string>();
  /** Without one there is nothing to show. */
  readonly method = input<string>();
  readonly args = input<Readonly<Record<string, unknown>>>({});
  /** Only its values count: a page may have got it back from the device, and scripts come from the site alone. */
  readonly initResult = input<Pick<SitePluginContent, 'data'>>();
  readonly data = input<object>({});
  readonly onLoadingContent = output<void>();
  readonly onContentLoaded = output<void>();

  private readonly destroyRef = inject(DestroyRef);
  private readonly navCtrl = inject(CoreNavController);
  private readonly plugins = inject(CoreSitePluginsProvider);
  private readonly siteHandlers = inject(CoreSiteHandlers);
  private readonly compiled = viewChild(CoreCompileHtmlComponent);
  private readonly isHidden = signal(false);

  readonly answer = new CoreContent<SitePluginContent | undefined>(
    () => this.readAnswer(),
    undefined,
    'core.errorloadingcontent',
  );
  /** Whether an error stands in place of the content. */
  readonly hasFailed = computed(() => !!this.answer.reading.failure() || !!this.compiled()?.failed());
  readonly dataLoaded = computed(() => this.answer.loaded() && !this.isHidden());
  protected readonly content = computed(() => this.answer.value()?.templates[0]?.html);
  protected readonly javascript = computed(() => this.answer.value()?.javascript ?? '');
  protected readonly jsData = computed(() => ({
    ...this.initResult()?.data,
    ...this.answer.value()?.data,
    ...this.data(),
    refreshContent: this.refresh,
    openContent: this.openContent,
  }));

  private readonly refresh = action(() => this.refreshContent(false));
  private readonly openContent = action((title: string, method: string, args: object) =>
    this.navCtrl.push('CoreSitePluginsPluginPage', {
      title,
      component: this.component(),
      method,
      args: { ...this.args(), ...args },
      initResult: this.initResult(),
    }),
  );

  ngOnInit(): void {
    void this.load();
  }

  /** Reads it anew from the site, behind the loading placeholder or while the content stays. */
  async refreshContent(showSpinner = true): Promise<void> {
    this.isHidden.set(showSpinner);
    const moduleId = this.args()['cmid'] as number | undefined;
    await this.plugins.invalidateContent(this.component(), moduleId).catch(() => undefined);
    await this.load();
  }

  private async load(): Promise<void> {
    this.tell(this.onLoadingContent);
    await this.answer.load();
    this.isHidden.set(false);
    this.tell(this.onContentLoaded);
  }

  /** The user may have left while it was read. */
  private tell(event: OutputEmitterRef<void>): void {
    if (!this.destroyRef.destroyed) {
      event.emit();
    }
  }

  private async readAnswer(): Promise<SitePluginContent | undefined> {
    // After a reload nobody has asked for the texts of the plug-in yet.
    await this.siteHandlers.ready();
    const method = this.method();
    return method ? this.plugins.getContent(this.component(), method, this.args()) : undefined;
  }
}
