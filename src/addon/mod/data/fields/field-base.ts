import { Directive, type OnInit, computed, input, output, signal } from '@angular/core';
import { FormControl, type FormGroup } from '@angular/forms';
import type { Database, DatabaseField } from '@contract/database';
import type { AddonModDataContent, AddonModDataMode } from '../data.records';
import { AddonModDataProvider } from '../data.service';

/** Shows the value of a field, or lets the user search by it. Its controls are named "f_" and the id of the field. */
@Directive()
export abstract class AddonModDataFieldBaseComponent implements OnInit {
  readonly mode = input.required<AddonModDataMode>();
  readonly field = input.required<DatabaseField>();
  /** Missing where the entry has none. */
  readonly value = input<AddonModDataContent>();
  /** The entry that the value belongs to. */
  readonly entryId = input(0);
  readonly database = input.required<Database>();
  readonly form = input<FormGroup>();
  /** What is searched for now, by the names of the controls. */
  readonly search = input<Readonly<Record<string, unknown>>>();
  /** The user wants to see that entry. */
  readonly gotoEntry = output<number>();

  readonly isShowOrListMode = computed(() => this.mode() === 'list' || this.mode() === 'show');
  readonly isEditMode = computed(() => this.mode() === 'edit');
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

  /**
   * It begins with what is searched for now. The form for an entry has it already, and so has one whose template names the
   * field twice.
   */
  protected addControl(suffix = '', value = this.search()?.[this.nameControl(suffix)]): FormControl {
    const name = this.nameControl(suffix);
    this.form()!.addControl(name, new FormControl(value ?? ''));
    return this.form()!.get(name) as FormControl;
  }

  protected nameControl(suffix: string): string {
    return `f_${this.field().id}${suffix}`;
  }
}
