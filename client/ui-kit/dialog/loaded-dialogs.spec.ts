import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Feedback } from '@client/core/feedback/feedback';
import { AppVersionService } from '@client/core/logging/app-version.service';

import { LoadedDialogs } from './loaded-dialogs';

it('shows on the pressed button that its dialog is on the way', async () => {
  TestBed.configureTestingModule({
    providers: [
      { provide: Feedback, useValue: { showError: vi.fn() } },
      { provide: AppVersionService, useValue: { hasNewVersion: () => false } },
    ],
  });
  const button = document.body.appendChild(document.createElement('button'));
  button.focus();
  const loading = Promise.withResolvers<Type<unknown>>();
  TestBed.inject(LoadedDialogs).open(() => loading.promise, vi.fn());
  await vi.waitFor(() => expect(button.className).toBe('awaits-dialog'));
  loading.reject(new Error('No network'));
  await vi.waitFor(() => expect(button.className).toBe(''));
  expect(TestBed.inject(Feedback).showError).toHaveBeenCalledOnce();
  button.remove();
});
