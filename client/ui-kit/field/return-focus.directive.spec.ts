import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ReturnFocusDirective } from './return-focus.directive';

@Component({
  imports: [ReturnFocusDirective],
  template: `
    <input id="field" />
    @if (hasOpener()) {
      <button id="opener">Open</button>
    }
    @if (isOpen()) {
      <div vynReturnFocus><button id="inside">Close</button></div>
    }
  `,
})
class PageComponent {
  readonly hasOpener = signal(true);
  readonly isOpen = signal(false);
}

it.each([
  ['the opener', true, 'opener'],
  ['where it came from, once the opener is gone', false, 'field'],
])('gives the focus back to %s', async (_place, keepsOpener, expected) => {
  const page = TestBed.createComponent(PageComponent);
  const focus = (id: string) => document.getElementById(id)?.focus();
  await page.whenStable();
  focus('opener');
  page.componentInstance.isOpen.set(true);
  await page.whenStable();
  page.componentInstance.hasOpener.set(keepsOpener);
  await page.whenStable();
  focus('field');
  focus('inside');
  page.componentInstance.isOpen.set(false);
  await page.whenStable();
  expect(document.activeElement?.id).toBe(expected);
});
