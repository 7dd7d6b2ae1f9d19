import { inputBinding, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AvatarComponent } from './avatar.component';

it('shows the initial where a photo fails, until there is another photo', async () => {
  const src = signal('/ann.png');
  const values = { src, srcVersion: () => 1, name: () => 'Ann', color: () => 1, loadingUser: () => false };
  const fixture = TestBed.createComponent(AvatarComponent, {
    bindings: Object.entries(values).map(([name, value]) => inputBinding(name, value)),
  });
  const element = fixture.nativeElement as HTMLElement;
  await fixture.whenStable();
  element.querySelector('img')?.dispatchEvent(new Event('error'));
  await fixture.whenStable();
  expect(element.textContent.trim()).toBe('A');

  src.set('/new.png');
  await fixture.whenStable();
  expect(element.querySelector('img')?.getAttribute('src')).toBe('/new.png?v=1');
});
