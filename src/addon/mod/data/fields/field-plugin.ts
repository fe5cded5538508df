import { Component, type Signal, computed, inject, input } from '@angular/core';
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
      <span [core-mark-required]="field().required"></span>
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

  protected readonly error = computed(() => this.errors()?.().get(this.field().id));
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
}
