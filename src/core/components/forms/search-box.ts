/*
 * Keeps the text of a search field and decides when it may go out as a search. What arrives
 * through typed() is weighed against the limits that the page sets, and submitForm() emits it only
 * if it passes. That a search went out is remembered until clearForm() takes it back.
 */
import { Component, booleanAttribute, computed, inject, input, numberAttribute, output, signal } from '@angular/core';
import { CoreIconComponent } from '@core/components/icon';
import { CoreAutoFocusDirective } from '@core/directives/auto-focus';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreUtilsProvider } from '@core/services/utils.service';
import { IonButton } from '@ionic/angular/ion-button';

@Component({
  selector: 'core-search-box',
  imports: [CoreAutoFocusDirective, CoreIconComponent, CoreTranslatePipe, IonButton],
  templateUrl: './search-box.html',
  styleUrl: './search-box.scss',
})
export class CoreSearchBoxComponent {
  /**
   * Translated once, while the component is built, as inject() needs the injection context of that
   * moment.
   */
  readonly searchLabel = input(inject(CoreLangProvider).instant('core.search'));
  readonly placeholder = input(inject(CoreLangProvider).instant('core.search'));
  readonly autocorrect = input<'on' | 'off'>('on');
  readonly spellcheck = input<unknown>(true);
  readonly autoFocus = input<unknown>(false);
  readonly showClear = input<unknown>(true);
  /** The shortest text that is searched, in characters. */
  readonly lengthCheck = input(3, { transform: numberAttribute });
  readonly disabled = input(false, { transform: booleanAttribute });
  /** The text to search, as typed. */
  readonly onSubmit = output<string>();
  readonly onClear = output<void>();

  private readonly utils = inject(CoreUtilsProvider);

  protected readonly searchText = signal('');
  /** Whether there is a result to clear. */
  protected readonly searched = signal(false);
  protected readonly checksSpelling = computed(() => this.utils.isTrueOrOne(this.spellcheck()));
  protected readonly hasClearButton = computed(() => this.utils.isTrueOrOne(this.showClear()));
  /**
   * Spaces count, as nothing is trimmed. With the default of 3, "ab" is held back and "abc" goes
   * out; with 0, an empty text is still refused.
   */
  protected readonly canSearch = computed(
    () => !this.disabled() && this.searchText() !== '' && this.searchText().length >= this.lengthCheck(),
  );

  /** An emptied field takes the search back, also where there is no button for that. */
  protected typed(text: string): void {
    this.searchText.set(text);
    // Emptying a text that was never searched emits no onClear.
    if (!text && this.searched()) {
      this.clearForm();
    }
  }

  protected submitForm(event: Event): void {
    // Otherwise the browser would send the form itself and load a page, also when the text is too
    // short to search.
    event.preventDefault();
    if (this.canSearch()) {
      this.searched.set(true);
      this.onSubmit.emit(this.searchText());
    }
  }

  protected clearForm(): void {
    this.searched.set(false);
    this.searchText.set('');
    this.onClear.emit();
  }
}
