import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { IconComponent, Plus } from '../icons';
import { ButtonComponent } from './button.component';

@Component({
  imports: [ButtonComponent, IconComponent],
  template: `
    <button class="vyn-button small-button" [icon]="icon">{{ text() }}</button>
    <button class="vyn-button" [icon]="icon"><vyn-icon [icon]="icon" /></button>
    <button class="vyn-button" type="submit">Send</button>
  `,
})
class Host {
  readonly icon = Plus;
  readonly text = signal('  ');
}

describe('ButtonComponent', () => {
  it('is square until its content holds text, which a lone icon does not', async () => {
    const fixture = TestBed.createComponent(Host);
    await fixture.whenStable();
    const [plain, withIcon, submit] = fixture.nativeElement.querySelectorAll('button') as HTMLButtonElement[];

    expect([plain, withIcon, submit].map((button) => button?.classList.contains('has-text'))).toEqual([
      false,
      false,
      true,
    ]);
    expect([plain?.type, submit?.type]).toEqual(['button', 'submit']);

    fixture.componentInstance.text.set('Add');
    await vi.waitFor(() => expect(plain?.classList.contains('has-text')).toBe(true));
  });
});
