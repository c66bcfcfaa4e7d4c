import { Injectable, inject, type Provider } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { DateAdapter, MAT_DATE_FORMATS, type MatDateFormats, NativeDateAdapter } from '@angular/material/core';
import { getAujourdhui } from '@app/core/utils/dates';
import { format } from '@app/core/utils/format';
import { Store } from '@ngxs/store';
import { LexivoState } from '@vek/comp';

const day = (year: number, month: number, date: number) => new Date(Date.UTC(year, month, date));

/** Has date pickers give and read days at midnight UTC, in the saver's language. Its formats are those of `format`. */
@Injectable()
export class CustomDateAdapter extends NativeDateAdapter {
  constructor() {
    super();
    inject(Store)
      .select(LexivoState.activeLng)
      .pipe(takeUntilDestroyed())
      .subscribe((lng) => this.setLocale(lng));
  }

  override getYear(date: Date) {
    return date.getUTCFullYear();
  }
  override getMonth(date: Date) {
    return date.getUTCMonth();
  }
  override getDate(date: Date) {
    return date.getUTCDate();
  }
  override getDayOfWeek(date: Date) {
    return date.getUTCDay();
  }
  override getYearName(date: Date) {
    return String(this.getYear(date));
  }
  override getNumDaysInMonth(date: Date) {
    return day(this.getYear(date), this.getMonth(date) + 1, 0).getUTCDate();
  }
  override createDate(year: number, month: number, date: number) {
    return day(year, month, date);
  }
  override today() {
    return getAujourdhui();
  }
  override addCalendarMonths(date: Date, months: number) {
    const first = day(this.getYear(date), this.getMonth(date) + months, 1);
    return this.addCalendarDays(first, Math.min(this.getDate(date), this.getNumDaysInMonth(first)) - 1);
  }
  override addCalendarDays(date: Date, days: number) {
    return day(this.getYear(date), this.getMonth(date), this.getDate(date) + days);
  }

  override format(date: Date, pattern: string) {
    return format(date, 'date', this.locale, pattern) ?? '';
  }

  /** Reads the day first, as every language here writes it. */
  override parse(value: string, pattern: string) {
    if (!value) return null;
    const text = pattern === MY_FORMATS.parse.dateInput ? `1/${value}` : value;
    const [, date, month, year] = /^(\d{1,2})[/. -](\d{1,2})[/. -]([12]\d{3})$/.exec(text.trim())?.map(Number) ?? [];
    const read = day(year, month - 1, date);
    return read.getUTCDate() === date && read.getUTCMonth() === month - 1 ? read : this.invalid();
  }
}

const DAY_FORMATS: MatDateFormats = {
  parse: { dateInput: 'dd/MM/yyyy' },
  display: {
    dateInput: 'dd/MM/yyyy',
    monthYearLabel: 'MMM yyyy',
    dateA11yLabel: 'longDate',
    monthYearA11yLabel: 'MMMM yyyy',
  },
};

/** For a picker that chooses a month and a year. */
export const MY_FORMATS: MatDateFormats = {
  parse: { dateInput: 'MM/yyyy' },
  display: { ...DAY_FORMATS.display, dateInput: 'MM/yyyy' },
};

/** What a component with a date picker puts into its `providers`. */
export const provideDatePicker = (formats = DAY_FORMATS): Provider[] => [
  { provide: DateAdapter, useClass: CustomDateAdapter },
  { provide: MAT_DATE_FORMATS, useValue: formats },
];
