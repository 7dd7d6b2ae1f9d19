import { Component } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '../bus/service-bus';
import { BasePageComponent } from './base-page.component';

@Component({ template: '' })
class NotesPage extends BasePageComponent {
  loads = 0;
  protected initializePageData(): void {
    this.loads++;
  }
}

it('loads a page once it is built and after each return online, until it is closed', async () => {
  vi.useFakeTimers();
  const bus = TestBed.inject(ServiceBus);
  const fixture = TestBed.createComponent(NotesPage);
  const page = fixture.componentInstance;
  expect(page.loads).toBe(0);
  await Promise.resolve();
  expect(page.loads).toBe(1);

  bus.publish('BackOnline');
  bus.publish('BackOnline');
  vi.runAllTimers();
  expect(page.loads).toBe(3);

  bus.publish('BackOnline');
  fixture.destroy();
  vi.runAllTimers();
  expect(page.loads).toBe(3);
  vi.useRealTimers();
});
