/*
 * Lets the user search by one line of text or by the site's own advanced form, and choose an
 * order. ngOnInit fills the form from the search that was passed in, and advancedSearch hands the
 * same form to the template of the site. searchEntries then turns its values into a new search
 * state, which it gives back by closing the modal; it does not search itself.
 */
import { Component, ElementRef, type OnInit, computed, inject, input, signal } from '@angular/core';
import { FormControl, FormGroup, ReactiveFormsModule } from '@angular/forms';
import type { Database, DatabaseCriterion, DatabaseField } from '@contract/database';
import { CoreIconComponent } from '@core/components/icon';
import { CoreTabComponent } from '@core/components/tabs/tab';
import { CoreTabsComponent } from '@core/components/tabs/tabs';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreModal } from '@core/navigation/modal';
import { CoreCloseButtonComponent, CorePageHeaderComponent } from '@core/navigation/page-header';
import { action } from '@core/services/action';
import { CoreDomUtilsProvider } from '@core/services/dom-utils.service';
import { CoreTextUtilsProvider } from '@core/services/text-utils.service';
import { IonButton } from '@ionic/angular/ion-button';
import { IonContent } from '@ionic/angular/ion-content';
import type { AddonModDataSearchState, AddonModDataTemplateData } from '../data.records';
import { AddonModDataFieldsDelegate } from '../fields/fields-delegate.service';
import { fillTemplate, markPlace } from '../template/places';
import { AddonModDataTemplateComponent } from '../template/template';

/**
 * The same names serve as tags in the template, as controls in the form and as criteria in the
 * result.
 */
const AUTHOR_NAMES = ['firstname', 'lastname'];

/** How the entries of a database are searched and put in order. Closes with an `AddonModDataSearchState`, or with nothing. */
@Component({
  selector: 'page-addon-mod-data-search',
  imports: [
    AddonModDataTemplateComponent,
    CoreCloseButtonComponent,
    CoreIconComponent,
    CorePageHeaderComponent,
    CoreTabComponent,
    CoreTabsComponent,
    CoreTranslatePipe,
    IonButton,
    IonContent,
    ReactiveFormsModule,
  ],
  templateUrl: './search.page.html',
  styleUrl: './search.page.scss',
})
export class AddonModDataSearchPage implements OnInit {
  readonly search = input.required<AddonModDataSearchState>();
  readonly fields = input.required<readonly DatabaseField[]>();
  readonly data = input.required<Database>();

  private readonly domUtils = inject(CoreDomUtilsProvider);
  private readonly element: HTMLElement = inject(ElementRef).nativeElement;
  private readonly fieldsDelegate = inject(AddonModDataFieldsDelegate);
  private readonly modal = inject(CoreModal);
  private readonly textUtils = inject(CoreTextUtilsProvider);

  /**
   * Starts empty, because inputs have no values yet when fields are set up. ngOnInit adds the
   * controls.
   */
  protected readonly searchForm = new FormGroup<Record<string, FormControl<unknown>>>({});
  protected readonly isAdvanced = signal(false);
  /** The other orders, with their texts. */
  protected readonly orders = computed(() => [
    ['0', 'addon.mod_data.timeadded'],
    ['-4', 'addon.mod_data.timemodified'],
    ['-1', 'addon.mod_data.authorfirstname'],
    ['-2', 'addon.mod_data.authorlastname'],
    ...(this.data().approval ? [['-3', 'addon.mod_data.approved']] : []),
  ]);
  /**
   * Entry id 0 stands for a form. Only the two author names become places; other tags between "##"
   * stay in the text as they are.
   */
  protected readonly advancedSearch = computed((): AddonModDataTemplateData => {
    const markAuthor = (name: string) => (AUTHOR_NAMES.includes(name) ? markPlace('author', name) : undefined);
    return {
      template: fillTemplate(this.data().asearchtemplate, this.fields(), 0, markAuthor),
      mode: 'search',
      data: this.data(),
      fields: new Map(this.fields().map((field) => [field.id, field])),
      form: this.searchForm,
      search: this.values(),
    };
  });
  /** What is searched for now, by the names of the controls. */
  private readonly values = computed(
    (): Readonly<Record<string, unknown>> =>
      Object.fromEntries(this.search().advanced.map(({ name, value }) => [name, this.textUtils.parseJSON(value)])),
  );

  protected readonly close = action(() => this.modal.close());
  protected readonly searchEntries = action(() => {
    const { text: typed, sortBy, sortDirection } = this.searchForm.getRawValue() as Record<string, string>;
    // Blanks alone become an empty text, and so count as no search.
    const text = typed.trim();
    const isAdvanced = this.isAdvanced();
    // Only the advanced form can hold the user back. In a simple search its errors would be out of
    // sight.
    if (isAdvanced && this.searchForm.invalid) {
      this.searchForm.markAllAsDirty();
      this.domUtils.scrollToInputError(this.element.querySelector('.addon-data-advanced-search')!);
      // The modal stays open, so that the input can be put right.
      return undefined;
    }
    // A simple search hands the earlier advanced criteria on unchanged, so they are there when the
    // user opens this page again.
    const advanced = isAdvanced ? this.getSearchDataFromForm() : this.search().advanced;
    // Advanced criteria from before do not make a simple search count as one: with an empty text
    // the index lists all entries in the chosen order.
    const searching = isAdvanced ? advanced.length > 0 : text !== '';
    // Another search or order makes the old page meaningless, so it starts at the first.
    const order = { sortBy, sortDirection: sortDirection as 'ASC' | 'DESC', page: 0 };
    const result: AddonModDataSearchState = { ...order, text, searching, searchingAdvanced: isAdvanced, advanced };
    return this.modal.close(result);
  });

  ngOnInit(): void {
    const { text, sortBy, sortDirection, searchingAdvanced } = this.search();
    const { firstname = '', lastname = '' } = this.values();
    this.isAdvanced.set(searchingAdvanced);
    // The author names come out of the earlier criteria, or start empty.
    for (const [name, value] of Object.entries({ text, sortBy, sortDirection, firstname, lastname })) {
      this.searchForm.addControl(name, new FormControl(value));
    }
  }

  private getSearchDataFromForm(): DatabaseCriterion[] {
    const typed = Object.entries(this.searchForm.getRawValue());
    // The keyboards of phones leave a blank behind a word.
    const values = Object.fromEntries(
      typed.map(([name, value]) => [name, typeof value === 'string' ? value.trim() : value]),
    );
    // Names left empty are no criteria, so an advanced form without any input gives an empty list
    // and no search.
    const authors = AUTHOR_NAMES.filter((name) => values[name]).map((name) => ({ name, value: values[name] }));
    const found = this.fields().flatMap((field) => this.fieldsDelegate.getFieldSearchData(field, values));
    // Values are written as JSON, so "Ann" is kept with its quotes. The values signal parses them
    // again when the page next opens.
    return [...found, ...authors].map(({ name, value }) => ({ name, value: JSON.stringify(value) }));
  }
}
