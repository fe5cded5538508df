/*
 * Turns the browse modes it is given into a radio list with one translated text per mode. The
 * current mode goes in as the selection, and the value that the list reports as chosen passes
 * through modePicked to the popover's close; nothing here changes the mode itself.
 */
import { Component, computed, inject, input } from '@angular/core';
import { CoreRadioListComponent } from '@core/components/forms/radio-list';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CorePopover } from '@core/navigation/popover';
import { action } from '@core/services/action';
import type { AddonModGlossaryBrowseMode } from '../browse-modes';

/** Lets the user choose how to browse. The popover closes with the key of the mode. */
@Component({
  selector: 'addon-mod-glossary-mode-picker-popover',
  imports: [CoreRadioListComponent],
  template: `<core-radio-list [radios]="radios()" [selected]="selectedMode()" (chosen)="modePicked($event)" />`,
})
export class AddonModGlossaryModePickerPopoverComponent {
  readonly modes = input.required<readonly AddonModGlossaryBrowseMode[]>();
  readonly selectedMode = input.required<string>();

  private readonly lang = inject(CoreLangProvider);
  private readonly popover = inject(CorePopover);

  /**
   * The key of a mode becomes the value of its radio, so selectedMode has to be one of these keys
   * to match a radio.
   */
  protected readonly radios = computed(() =>
    this.modes().map(({ key: value, langkey }) => ({ value, text: this.lang.instant(langkey) })),
  );

  protected readonly modePicked = action((key: string) => this.popover.close(key));
}
