import { ComponentPortal } from '@angular/cdk/portal';
import { Component, Injector } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { HoverCard } from './hover-card';

@Component({ template: 'Ann' })
class CardComponent {}

afterEach(() => vi.useRealTimers());

it('shows nothing for what has only come to lie under a resting pointer, unless it comes back', () => {
  vi.useFakeTimers();
  const card = new HoverCard(TestBed.inject(Injector), '.card');
  const name = document.body.appendChild(document.createElement('span'));
  const content = vi.fn(() => new ComponentPortal(CardComponent));
  card.showAtPointer(name, content);
  vi.advanceTimersByTime(1000);
  expect(content).not.toHaveBeenCalled();
  name.dispatchEvent(new Event('pointermove'));
  vi.advanceTimersByTime(300);
  expect(content).toHaveBeenCalledOnce();

  card.hide();
  vi.advanceTimersByTime(300);
  card.showAtPointer(name, content);
  vi.advanceTimersByTime(300);
  expect(content).toHaveBeenCalledTimes(2);
  card.close();
  name.remove();
});
