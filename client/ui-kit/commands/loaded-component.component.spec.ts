import { Component, inputBinding } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { LoadedComponentComponent } from './loaded-component.component';

@Component({ template: 'Here it is' })
class LateComponent {}

it('tries again by itself once the network is back', async () => {
  const load = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(LateComponent);
  const fixture = TestBed.createComponent(LoadedComponentComponent, {
    bindings: [inputBinding('load', () => load)],
  });
  const text = () => (fixture.nativeElement as HTMLElement).textContent;
  await vi.waitFor(() => expect(text()).toContain("couldn't be loaded"));
  window.dispatchEvent(new Event('online'));
  await vi.waitFor(() => expect(text()).toContain('Here it is'));
  window.dispatchEvent(new Event('online'));
  expect(load).toHaveBeenCalledTimes(2);
});
