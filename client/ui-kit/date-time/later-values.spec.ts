import { Type } from '@angular/core';
import { ComponentFixture, TestBed } from '@angular/core/testing';

import { DateRangePickerComponent } from './date/date-range-picker.component';
import { DateTimePickerComponent } from './date-time-picker.component';
import { TimeInputComponent } from './time/time-input.component';

describe('a value that the owner changes later', () => {
  // The page has no layout here, so observers never report anything.
  beforeEach(() => {
    vi.stubGlobal(
      'ResizeObserver',
      class {
        readonly observe = vi.fn();
        readonly disconnect = vi.fn();
      },
    );
  });
  afterEach(() => vi.unstubAllGlobals());

  const show = async <T>(component: Type<T>, value: unknown): Promise<ComponentFixture<T>> => {
    const fixture = TestBed.createComponent(component);
    fixture.componentRef.setInput('value', value);
    await fixture.whenStable();
    return fixture;
  };
  const textOf = (fixture: ComponentFixture<unknown>) =>
    [...(fixture.nativeElement as HTMLElement).querySelectorAll('button')].map((button) =>
      button.textContent.trim(),
    );

  it('takes the place of both a date and a time', async () => {
    const fixture = await show(DateTimePickerComponent, new Date(2026, 2, 12, 15, 5));
    expect(textOf(fixture)).toEqual(['Mar 12, 2026', '3:05 PM']);
    fixture.componentRef.setInput('value', undefined);
    await fixture.whenStable();
    expect(textOf(fixture)).toEqual(['Choose a date', 'Pick a time']);
  });

  it('takes the place of a typed time', async () => {
    const fixture = await show(TimeInputComponent, { hours: 9, minutes: 5 });
    const [hour, minute] = (fixture.nativeElement as HTMLElement).querySelectorAll('input');
    if (!hour || !minute) {
      throw new Error('There are no fields.');
    }
    hour.value = '4';
    hour.dispatchEvent(new Event('input'));
    expect(fixture.componentInstance.value()).toEqual({ hours: 4, minutes: 5, seconds: 0 });
    fixture.componentRef.setInput('value', { hours: 12, minutes: 30 });
    await fixture.whenStable();
    expect([hour.value, minute.value]).toEqual(['12', '30']);
  });

  it('outlasts a calendar that closes without a choice', async () => {
    const march = { startDate: new Date(2026, 2, 3), endDate: new Date(2026, 2, 12) };
    const may = { startDate: new Date(2026, 4, 3), endDate: new Date(2026, 4, 12) };
    const fixture = await show(DateRangePickerComponent, march);
    fixture.componentRef.setInput('value', may);
    await fixture.whenStable();
    (fixture.nativeElement as HTMLElement).querySelector('button')?.click();
    await fixture.whenStable();
    const day = document.querySelector<HTMLElement>('.mat-calendar-body-active');
    expect(day?.getAttribute('aria-label')).toBe('May 3, 2026');
    document.querySelector<HTMLElement>('.cdk-overlay-backdrop')?.click();
    await vi.waitFor(() => expect(document.querySelector('.mat-datepicker-content')).toBeNull());
    expect(fixture.componentInstance.value()).toBe(may);
  });
});
