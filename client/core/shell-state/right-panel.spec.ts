import { TestBed } from '@angular/core/testing';

import { RightPanel } from './right-panel';

it('keeps one panel open at a time, and remembers which', () => {
  const make = (id: string) => TestBed.runInInjectionContext(() => new RightPanel(id, `${id}-visible`));
  const [todos, rooms] = [make('todos'), make('rooms')];
  todos.open();
  rooms.toggle();
  expect([todos, rooms, make('todos'), make('rooms')].map(({ isOpen }) => isOpen())).toEqual([
    false,
    true,
    false,
    true,
  ]);
});
