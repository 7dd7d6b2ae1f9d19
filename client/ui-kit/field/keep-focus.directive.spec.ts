import { InteractivityChecker } from '@angular/cdk/a11y';
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { KeepFocusDirective } from './keep-focus.directive';

@Component({
  imports: [KeepFocusDirective],
  template: `
    <div vynKeepFocus>
      <input />
      @for (name of names(); track name) {
        <button [disabled]="name === 'off'">{{ name }}</button>
      }
    </div>
  `,
})
class List {
  readonly names = signal(['a', 'b', 'off', 'c']);
}

it('leads the focus from what disappears to what takes its place, and at last to what stands before', async () => {
  // Nothing has a size here.
  vi.spyOn(TestBed.inject(InteractivityChecker), 'isVisible').mockReturnValue(true);
  const fixture = TestBed.createComponent(List);
  const element = document.body.appendChild<HTMLElement>(fixture.nativeElement);
  await fixture.whenStable();
  element.querySelectorAll('button')[1]?.focus();
  const leave = async (...names: string[]) => {
    fixture.componentInstance.names.set(names);
    await fixture.whenStable();
    return document.activeElement?.textContent || document.activeElement?.tagName;
  };
  expect(await leave('a', 'off', 'c')).toBe('c');
  expect(await leave('a', 'off')).toBe('a');
  expect(await leave()).toBe('INPUT');

  await leave('a', 'b');
  element.querySelector('button')?.focus();
  document.body.dispatchEvent(new Event('pointerdown', { bubbles: true }));
  (document.activeElement as HTMLElement).blur();
  await leave('b');
  expect(document.activeElement).toBe(document.body);
  element.remove();
});
