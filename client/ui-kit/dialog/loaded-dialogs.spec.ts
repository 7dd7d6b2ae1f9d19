import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Feedback } from '@client/core/feedback/feedback';
import { AppVersionService } from '@client/core/logging/app-version.service';

import { LoadedDialogs } from './loaded-dialogs';

class Page {}

describe('dialogs that load when they are asked for', () => {
  const showError = vi.fn();

  beforeEach(() =>
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', children: [] }]),
        { provide: Feedback, useValue: { showError } },
        { provide: AppVersionService, useValue: { hasNewVersion: () => false } },
      ],
    }),
  );

  it('show on the pressed button that they are on the way', async () => {
    const button = document.body.appendChild(document.createElement('button'));
    button.focus();
    const loading = Promise.withResolvers<Type<unknown>>();
    TestBed.inject(LoadedDialogs).open(() => loading.promise, vi.fn());
    await vi.waitFor(() => expect(button.className).toBe('awaits-dialog'));
    loading.reject(new Error('No network'));
    await vi.waitFor(() => expect(button.className).toBe(''));
    expect(showError).toHaveBeenCalledOnce();
    button.remove();
  });

  it.each([
    ['nothing else', () => undefined, 1],
    ['the page that a redirect leads to', () => goTo('/redirected', true), 1],
    ['another page', () => goTo('/elsewhere'), 0],
    ['a panel', () => TestBed.inject(ServiceBus).publish('right-panel:opened', 'todos'), 0],
  ])('come late to somebody who has meanwhile opened %s', async (_, act, times) => {
    const loading = Promise.withResolvers<Type<unknown>>();
    const show = vi.fn();
    TestBed.inject(LoadedDialogs).open(() => loading.promise, show);
    await act();
    loading.resolve(Page);
    await new Promise((resolve) => setTimeout(resolve));
    expect(show).toHaveBeenCalledTimes(times);
  });
});

const goTo = (path: string, replaceUrl = false) => TestBed.inject(Router).navigateByUrl(path, { replaceUrl });
