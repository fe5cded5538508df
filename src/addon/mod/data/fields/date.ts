import { Component, signal } from '@angular/core';
import { FormControl, ReactiveFormsModule } from '@angular/forms';
import { CoreTranslatePipe } from '@core/lang/translate-pipe';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { AddonModDataFieldBaseComponent } from './field-base';

/** A day. The picker is the browser's own, and gives it as "2026-12-24". */
@Component({
  selector: 'addon-mod-data-field-date',
  imports: [CoreDateFormatPipe, CoreTranslatePipe, ReactiveFormsModule],
  template: `
    @if (isEditMode()) {
      <div class="core-field">
        <input #picker type="date" [value]="day()" [attr.aria-label]="field().name" (input)="choose(picker.value)" />
      </div>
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
    } @else if (value()?.content) {
      {{ +value()!.content * 1000 | coreFormatDate: 'LL' }}
    }
  `,
})
export class AddonModDataFieldDateComponent extends AddonModDataFieldBaseComponent {
  protected readonly isUsed = signal(new FormControl());

  /** That with which the form for an entry begins. Its control holds Unix seconds. */
  protected readonly day = signal('');

  protected override init(): void {
    if (this.isEditMode()) {
      super.init();
      const { value } = this.control();
      this.day.set(value === '' ? '' : writeDay(new Date(value * 1000)));
      return;
    }
    const [year, month, day] = ['_y', '_m', '_d'].map((part) => Number(this.search()?.[this.nameControl(part)]));
    this.control.set(this.addControl('', writeDay(year ? new Date(year, month - 1, day) : new Date())));
    this.isUsed.set(this.addControl('_z'));
    this.follow();
  }

  protected choose(day: string): void {
    this.control().setValue(readDay(day));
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
