import { TestBed } from '@angular/core/testing';

import { NotificationService } from './notification.service';

it('leaves a failure its time before the newest success', async () => {
  vi.useFakeTimers();
  const toasts = TestBed.inject(NotificationService);
  const shown = () => [...document.querySelectorAll('.vyn-toast')].map((toast) => toast.textContent.trim());
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms);
    TestBed.tick();
  };
  toasts.showSuccess('Saved');
  toasts.showError('a.txt failed');
  toasts.showSuccess('b.txt uploaded');
  toasts.showError('c.txt failed');
  toasts.showSuccess('d.txt uploaded');
  await pass(1000);
  expect(shown()).toEqual(['c.txt failed']);
  await pass(3000);
  await pass(1000);
  expect(shown()).toEqual(['d.txt uploaded']);
  await pass(4000);
  expect(shown()).toEqual([]);
  vi.useRealTimers();
});
