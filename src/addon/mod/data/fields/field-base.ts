import { Directive, type OnInit, computed, input, output, signal } from '@angular/core';
import { FormControl, type FormGroup } from '@angular/forms';
import type { Database, DatabaseContent, DatabaseField } from '@contract/database';
import type { AddonModDataMode } from '../data.records';
import { AddonModDataProvider } from '../data.service';

/** Shows the value of a field, or lets the user search by it. Its controls are named "f_" and the id of the field. */
@Directive()
export abstract class AddonModDataFieldBaseComponent implements OnInit {
  readonly mode = input.required<AddonModDataMode>();
  readonly field = input.required<DatabaseField>();
  /** Missing where the entry has none. */
  readonly value = input<DatabaseContent>();
  /** The entry that the value belongs to. */
  readonly entryId = input(0);
  readonly database = input.required<Database>();
  readonly form = input<FormGroup>();
  /** What is searched for now, by the names of the controls. */
  readonly search = input<Readonly<Record<string, unknown>>>();
  /** The user wants to see that entry. */
  readonly gotoEntry = output<number>();

  readonly isShowOrListMode = computed(() => this.mode() !== 'search');
  /** Under them the files of the entries are kept. */
  protected readonly component = AddonModDataProvider.COMPONENT;
  protected readonly componentId = computed(() => this.database().coursemodule);
  protected readonly control = signal(new FormControl());

  ngOnInit(): void {
    if (!this.isShowOrListMode()) {
      this.init();
    }
  }

  /** Prepares the form. */
  protected init(): void {
    this.control.set(this.addControl());
  }

  /** It begins with what is searched for now. A field that a template names twice has one. */
  protected addControl(suffix = '', value = this.search()?.[this.nameControl(suffix)]): FormControl {
    const name = this.nameControl(suffix);
    this.form()!.addControl(name, new FormControl(value ?? ''));
    return this.form()!.get(name) as FormControl;
  }

  protected nameControl(suffix: string): string {
    return `f_${this.field().id}${suffix}`;
  }
}
