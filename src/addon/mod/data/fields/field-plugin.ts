/*
 * Stands in a template for one field: it asks the delegate for the component that suits the type
 * and mode, and passes its own inputs on to that component as one object. While an entry is edited
 * it also shows the error of the field and a mark for required ones. After the first rendering
 * that mark moves to the label that the surrounding template has for the field, if one is found.
 */
import { Component, ElementRef, type Signal, afterNextRender, computed, inject, input, viewChild } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Database, DatabaseField } from '@contract/database';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import type { AddonModDataContent, AddonModDataMode } from '../data.records';
import { AddonModDataFieldsDelegate } from './fields-delegate.service';

/** A field in a template, shown by the component of its type. */
@Component({
  selector: 'addon-mod-data-field-plugin',
  imports: [CoreDynamicComponent, CoreInputErrorsComponent, CoreMarkRequiredDirective],
  template: `
    @if (mode() === 'edit') {
      <span #mark [core-mark-required]="field().required"></span>
    }
    <core-dynamic-component [component]="component()" [data]="data()" />
    @if (error(); as text) {
      <core-input-errors [errorText]="text" />
    }
  `,
})
export class AddonModDataFieldPluginComponent {
  readonly mode = input.required<AddonModDataMode>();
  readonly field = input.required<DatabaseField>();
  readonly value = input<AddonModDataContent>();
  readonly entryId = input(0);
  readonly database = input.required<Database>();
  readonly form = input<FormGroup>();
  readonly search = input<Readonly<Record<string, unknown>>>();
  readonly errors = input<Signal<ReadonlyMap<number, string>>>();
  readonly gotoEntry = input<(entryId: number) => unknown>();

  private readonly fieldsDelegate = inject(AddonModDataFieldsDelegate);

  private readonly mark = viewChild<unknown, ElementRef<HTMLElement>>('mark', { read: ElementRef });
  private readonly place: HTMLElement = inject(ElementRef).nativeElement;

  /**
   * The input holds a signal, hence the two calls: the first reads the input, the second the map
   * inside, by the id of the field.
   */
  protected readonly error = computed(() => this.errors()?.().get(this.field().id));
  /**
   * The class is wrapped in a function that promises it. Being computed, that function stays the
   * same until the field or the mode changes. A type without a component gives undefined.
   */
  protected readonly component = computed(() => {
    const component = this.fieldsDelegate.getComponent(this.field(), this.mode());
    return component && (async () => component);
  });
  protected readonly data = computed(() => ({
    mode: this.mode(),
    field: this.field(),
    value: this.value(),
    entryId: this.entryId(),
    database: this.database(),
    form: this.form(),
    search: this.search(),
    gotoEntry: this.gotoEntry(),
  }));

  constructor() {
    // The site wrote the name of the field into its template, in a heading or a cell. There people look for the mark.
    afterNextRender(() => {
      const mark = this.mark()?.nativeElement;
      if (!mark) {
        return;
      }
      // The nearer neighbour comes first. In a table row with "Title" in one cell and this element
      // alone in the next, the element has no sibling before it, but its parent cell does.
      const before = [this.place, this.place.parentElement!].map((element) => element.previousElementSibling);
      const name = this.field().name.toLowerCase();
      // Only the beginning has to match, so "Title:" or "title (short)" serves a field named
      // "Title".
      const label = before.find((element) => element?.textContent.trim().toLowerCase().startsWith(name));
      // A neighbour that contains another field is no label, even if its text begins with the
      // name. Without a label the mark stays in front of the field.
      if (label && !label.querySelector('addon-mod-data-field-plugin')) {
        label.append(mark);
      }
    });
  }
}
