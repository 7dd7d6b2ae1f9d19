import { toTimeEntry, toTimeOfDay } from './time-entry';
import { twoDigits } from './two-digits';

describe('a typed time', () => {
  it.each([
    [
      { hours: 0, minutes: 30 },
      { hour: '12', minute: '30', half: 'AM' },
    ],
    [
      { hours: 12, minutes: 0 },
      { hour: '12', minute: '', half: 'PM' },
    ],
    [
      { hours: 9, minutes: 5 },
      { hour: '9', minute: '05', half: 'AM' },
    ],
    [
      { hours: 23, minutes: 59 },
      { hour: '11', minute: '59', half: 'PM' },
    ],
  ] as const)('is shown as it is read back: %o', (time, entry) => {
    expect(toTimeEntry(time)).toEqual(entry);
    expect(toTimeOfDay(entry)).toEqual({ ...time, seconds: 0 });
  });
});

describe('two digits', () => {
  it.each([
    ['7', '7'],
    ['75', '59'],
    ['1x234', '12'],
    ['0', '00'],
    ['٤', '4'],
    ['۰۹', '09'],
    ['05', '05'],
    ['090', '09'],
    ['-', ''],
  ])('"%s" becomes "%s"', (typed, text) => {
    expect(twoDigits(typed, 59)).toBe(text);
  });
});
