/*
 * Shows a date from a user profile, or lets the user give one within the limits of the field. The
 * record counts in seconds, while the input and its control hold a text such as '2001-02-03', so
 * the limits are turned into that form. The base class picks the branch to draw and applies the
 * validators.
 */
import { Component, computed, inject } from '@angular/core';
import { ReactiveFormsModule, type ValidatorFn } from '@angular/forms';
import { CoreInputErrorsComponent } from '@core/components/forms/input-errors';
import { CoreHalfTypedDirective } from '@core/directives/half-typed';
import { CoreMarkRequiredDirective } from '@core/directives/mark-required';
import { CoreLangProvider } from '@core/lang/lang.service';
import { CoreDateFormatPipe } from '@core/pipes/format-date';
import { CoreDates } from '@core/services/dates';
import type { CoreUserProfileFieldRecord } from '@core/user/profile-field.records';
import { AddonUserProfileFieldBase } from './profile-field-base';

/** How the browser gives and takes a day. */
const VALUE = 'YYYY-MM-DD';
/**
 * For the error messages only; the validators compare days written as VALUE.
 */
const WRITTEN = 'LL';

/** The picker is the browser's own: it knows the device, and how its user writes dates. */
@Component({
  selector: 'addon-user-profile-field-datetime',
  imports: [
    CoreHalfTypedDirective,
    CoreDateFormatPipe,
    CoreInputErrorsComponent,
    CoreMarkRequiredDirective,
    ReactiveFormsModule,
  ],
  template: `
    @if (shown(); as field) {
      <h2>{{ field.name }}</h2>
      @if (milliseconds(); as time) {
        <p>{{ time | coreFormatDate: 'dfmediumdate' }}</p>
      }
    } @else if (edited(); as field) {
      <label class="core-field">
        <span [core-mark-required]="field.required">{{ field.name }}</span>
        <input type="date" [attr.min]="min()" [attr.max]="max()" [formControl]="control()" />
      </label>
      <core-input-errors [control]="control()" [errorMessages]="messages()" />
    }
  `,
  styleUrl: './profile-field.scss',
})
export class AddonUserProfileFieldDatetimeComponent extends AddonUserProfileFieldBase {
  private readonly dates = inject(CoreDates);
  private readonly lang = inject(CoreLangProvider);

  /** 0 when the user gave no date. */
  protected readonly milliseconds = computed(() => Number(this.field()?.value ?? 0) * 1000);
  /**
   * An empty text when the field sets no limit.
   */
  protected readonly min = computed(() => this.formatDay(this.field()?.min, VALUE));
  protected readonly max = computed(() => this.formatDay(this.field()?.max, VALUE));
  /**
   * The keys have to match the error names that the validators give.
   */
  protected readonly messages = computed(() => ({
    min: this.lang.instant('core.login.datetooearly', { $a: this.formatDay(this.field()?.min, WRITTEN) }),
    max: this.lang.instant('core.login.datetoolate', { $a: this.formatDay(this.field()?.max, WRITTEN) }),
  }));

  /** The picker keeps to its limits, but a typed day may lie beyond them. */
  protected override getValidators(field: CoreUserProfileFieldRecord): ValidatorFn[] {
    // Days written as VALUE sort as text the way they do in time: '1989-12-31' is less than
    // '1990-01-02' and gives the min error. An empty control passes both checks. Without a lower
    // limit min() is empty, and no text is less than that; without an upper limit each day would
    // be greater than the empty text, so max() is tested first.
    return [
      ...super.getValidators(field),
      ({ value }) => (value && value < this.min() ? { min: true } : null),
      ({ value }) => (value && this.max() && value > this.max() ? { max: true } : null),
    ];
  }

  private formatDay(seconds: number | undefined, format: string): string {
    // A missing limit and 0 both give an empty text.
    return seconds ? this.dates.date(seconds * 1000).format(format) : '';
  }
}
