import { Component, computed, inject, input } from '@angular/core';
import type { FormGroup } from '@angular/forms';
import type { Database, DatabaseContent, DatabaseField } from '@contract/database';
import { CoreDynamicComponent } from '@core/components/dynamic-component/dynamic-component';
import type { AddonModDataMode } from '../data.records';
import { AddonModDataFieldsDelegate } from './fields-delegate.service';

/** A field in a template, shown by the component of its type. */
@Component({
  selector: 'addon-mod-data-field-plugin',
  imports: [CoreDynamicComponent],
  template: '<core-dynamic-component [component]="component()" [data]="data()" />',
})
export class AddonModDataFieldPluginComponent {
  readonly mode = input.required<AddonModDataMode>();
  readonly field = input.required<DatabaseField>();
  readonly value = input<DatabaseContent>();
  readonly entryId = input(0);
  readonly database = input.required<Database>();
  readonly form = input<FormGroup>();
  readonly search = input<Readonly<Record<string, unknown>>>();
  readonly gotoEntry = input<(entryId: number) => unknown>();

  private readonly fieldsDelegate = inject(AddonModDataFieldsDelegate);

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
