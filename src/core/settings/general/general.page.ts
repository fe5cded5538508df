import { Component, inject, linkedSignal, signal } from '@angular/core';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CorePageHeaderComponent } from '@core/navigation/page-header';
import { CoreConfigConstants } from '@core/services/config-constants';
import { CoreConfigProvider } from '@core/services/config.service';
import { CoreConstants } from '@core/services/constants';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreEventsProvider } from '@core/services/events.service';
import { IonContent } from '@ionic/angular/ion-content';

/** The choices that hold for the whole app, whoever is signed in. Each takes effect at once. */
@Component({
  selector: 'page-core-settings-general',
  imports: [CorePageHeaderComponent, CoreTranslatePipe, IonContent],
  templateUrl: './general.page.html',
})
export class CoreSettingsGeneralPage {
  private readonly lang = inject(CoreLangProvider);
  private readonly events = inject(CoreEventsProvider);
  private readonly config = inject(CoreConfigProvider);
  private readonly domUtils = inject(CoreDomUtilsProvider);

  protected readonly languages = Object.entries(inject(CoreConfigConstants).values.languages);
  protected readonly selectedLanguage = linkedSignal(this.lang.current);
  protected readonly rteSupported = this.domUtils.isRichTextEditorSupported();
  /** Missing until it was read. */
  protected readonly richTextEditor = signal<boolean | undefined>(undefined);

  constructor() {
    if (this.rteSupported) {
      const reading = this.domUtils.isRichTextEditorEnabled();
      void reading.then((enabled) => this.richTextEditor.update((chosen) => chosen ?? enabled));
    }
  }

  protected async languageChanged(code: string): Promise<void> {
    this.selectedLanguage.set(code);
    try {
      await this.lang.changeCurrentLanguage(code);
    } catch {
      this.selectedLanguage.set(this.lang.current());
    } finally {
      this.events.trigger(CoreEventsProvider.LANGUAGE_CHANGED);
    }
  }

  protected async richTextEditorChanged(enabled: boolean): Promise<void> {
    this.richTextEditor.set(enabled);
    await this.config.set(CoreConstants.SETTINGS_RICH_TEXT_EDITOR, Number(enabled));
  }
}
