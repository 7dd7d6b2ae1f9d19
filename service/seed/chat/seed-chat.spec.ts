/*
 * Checks the calendar and the screenplay reader on fixed input. The calendar gets a set present
 * moment, so that day 0 and the working days before it are known in advance. The reader gets one
 * small script with a thread, a reaction, an answer and an unread line.
 */
import { describe, expect, it } from 'vitest';

import { Calendar } from './calendar';
import { readScreenplay } from './screenplay';

describe('the demo', () => {
  it.each([
    ['a Monday morning', '2026-03-02T08:10', '2026-02-27'],
    ['a Wednesday afternoon', '2026-03-04T15:00', '2026-03-04'],
    ['a Sunday', '2026-03-08T12:00', '2026-03-06'],
  ])('talks on working days and never in the future, seen from %s', (_name, now, lastDay) => {
    const calendar = new Calendar(new Date(now));
    // On the Monday at 08:10, the time 10:59 hasn't come yet, so day 0 has to be the Friday
    // before.
    const last = calendar.timeOf(0, '10:59');
    expect(last.getTime()).toBeLessThan(new Date(now).getTime());
    // The added T00:00 makes this local time. A date alone is read as UTC and could fall on
    // another local day.
    expect(last.toDateString()).toBe(new Date(`${lastDay}T00:00`).toDateString());
    const weekdays = Array.from({ length: 20 }, (_, days) => calendar.timeOf(days, '09:00').getDay());
    expect(weekdays.filter((day) => day === 0 || day === 6)).toEqual([]);
  });

  it('reads conversations with threads, answers and reactions', () => {
    const [first, second] = readScreenplay(
      [
        '=== 2',
        '09:00 ann as:plan',
        'One',
        '',
        '| a | b |',
        '++ +1 ben mara',
        '>> === Side talk',
        '>> 09:05 ben',
        '>> Really?',
        '>> 1 10:00 ann',
        '>> Really.',
        '--- new for ben',
        '10:00 mara re:plan edited',
        'Two',
      ].join('\n'),
    );
    // The first reply takes day 2 from the message around it, while the second brings its own day
    // 1.
    expect(first).toMatchObject({
      daysBack: 2,
      author: 'ann',
      text: 'One\n\n| a | b |',
      reactions: [{ emoji: ':+1:', people: ['ben', 'mara'] }],
      thread: { name: 'Side talk', messages: [{ daysBack: 2 }, { daysBack: 1, text: 'Really.' }] },
    });
    expect(second).toMatchObject({ newFor: ['ben'], text: 'Two' });
    expect([...(second?.marks.keys() ?? [])]).toEqual(['re', 'edited']);
  });
});
