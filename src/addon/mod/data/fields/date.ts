import { Component, DestroyRef, inject, signal } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreHalfTypedDirective } from '@core/directives/half-typed';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A day. The picker is the browser's own, and gives it as "2026-12-24". */
@Component({
  selector: 'addon-mod-data-field-date',
  imports: [
    CoreDateFormatPipe,
    CoreHalfTypedDirective,
    CoreInputErrorsComponent,
    CoreTranslatePipe,
    ReactiveFormsModule,
  ],
  template: `
    @if (isEditMode()) {
      <div class="core-field">
        <input type="date" [formControl]="day()" [attr.aria-label]="field().name" />
      </div>
      <core-input-errors [control]="day()" />
    } @else if (!isShowOrListMode()) {
      <div class="core-choices">
        <label>
          <input type="checkbox" [formControl]="isUsed()" (change)="follow()" />
          <span>{{ 'addon.mod_data.usedate' | translate }}</span>
        </label>
      </div>
      <div class="core-field">
        <input type="date" [formControl]="control()" [attr.aria-label]="field().name" />
      </div>
      <core-input-errors [control]="control()" />
    } @else if (value()?.content) {
      {{ +value()!.content * 1000 | coreFormatDate: 'LL' }}
    }
  `,
})
export class AddonModDataFieldDateComponent extends AddonModDataFieldBaseComponent {
  private readonly destroyRef = inject(DestroyRef);

  protected readonly isUsed = signal(new FormControl());

  /** What the picker of an entry shows. The entry itself has Unix seconds. */
  protected readonly day = signal(new FormControl());

  protected override init(): void {
    if (this.isEditMode()) {
      super.init();
      this.day.set(this.addControl('_day', this.readControl()));
      this.day()
        .valueChanges.pipe(takeUntilDestroyed(this.destroyRef))
        .subscribe(() => this.choose());
      return;
    }
    const [year, month, day] = ['_y', '_m', '_d'].map((part) => Number(this.search()?.[this.nameControl(part)]));
    this.control.set(this.addControl('', writeDay(year ? new Date(year, month - 1, day) : new Date())));
    this.isUsed.set(this.addControl('_z'));
    this.follow();
  }

  /** Half a date leaves the entry as it was, and so does the same day at another hour. */
  private choose(): void {
    const { valid, value } = this.day();
    if (valid && value !== this.readControl()) {
      this.control().setValue(readDay(value));
    }
  }

  private readControl(): string {
    const { value } = this.control();
    return value === '' ? '' : writeDay(new Date(value * 1000));
  }

  /** The picker rests until the date takes part in the search. */
  protected follow(): void {
    this.control()[this.isUsed().value ? 'enable' : 'disable']();
  }
}

/** Noon, so that it is the same day for readers some time zones away. */
function readDay(text: string): number | '' {
  const [year, month, day] = text.split('-').map(Number);
  return text ? new Date(year, month - 1, day, 12).getTime() / 1000 : '';
}

/** As it is where the device is. */
function writeDay(date: Date): string {
  const [year, month, day] = [date.getFullYear(), date.getMonth() + 1, date.getDate()].map(String);
  return [year.padStart(4, '0'), month.padStart(2, '0'), day.padStart(2, '0')].join('-');
}
