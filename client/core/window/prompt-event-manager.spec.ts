import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { EventManager } from '@angular/platform-browser';

import { WindowToken } from '../environment/window-token';
import { PromptEventManager } from './prompt-event-manager';

@Component({
  template: `
    <button class="first" (click)="open($event, false)" (keydown.enter)="open($event, false)">Open</button>
    <button class="last" (click)="open($event, true)" (keydown.enter)="open($event, true)">Open</button>
    @if (isOpen()) {
      <input />
    }
  `,
})
class PageComponent {
  readonly isOpen = signal(false);

  open(event: Event, isTaken: boolean): void {
    this.isOpen.set(true);
    if (isTaken) {
      event.preventDefault();
      event.stopPropagation();
    }
  }
}

const click = () => new MouseEvent('click', { bubbles: true, cancelable: true });
const key = () => new KeyboardEvent('keydown', { key: 'Enter', bubbles: true, cancelable: true });

it.each([
  ['a click', true, '.first', click()],
  ['a click that goes no further', true, '.last', click()],
  ['a key', true, '.last', key()],
  // What it opens would get the key as well.
  ['a key that also presses the button', false, '.first', key()],
])('what %s has changed is drawn before the next one comes: %s', async (_, isDrawn, selector, event) => {
  TestBed.configureTestingModule({
    providers: [
      { provide: WindowToken, useValue: window },
      { provide: EventManager, useClass: PromptEventManager },
    ],
  });
  const page = TestBed.createComponent(PageComponent);
  await page.whenStable();
  const element = page.nativeElement as HTMLElement;
  element.querySelector(selector)?.dispatchEvent(event);
  await Promise.resolve();
  expect(element.querySelector('input') !== null).toBe(isDrawn);
});
