import { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { NavigationBehaviorOptions, Router, provideRouter } from '@angular/router';

import { ServiceBus } from '@client/core/bus/service-bus';
import { Feedback } from '@client/core/feedback/feedback';
import { AppVersionService } from '@client/core/logging/app-version.service';
import { PUTS_AWAY } from '@client/core/router-state/chosen-pages';

import { DialogService } from './dialog.service';
import { LoadedDialogs } from './loaded-dialogs';

class Page {}

describe('dialogs that load when they are asked for', () => {
  const showError = vi.fn();
  const open = vi.fn();

  beforeEach(() =>
    TestBed.configureTestingModule({
      providers: [
        provideRouter([{ path: '**', children: [] }]),
        { provide: DialogService, useValue: { open } },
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
    ['nothing else', () => undefined, false, 1],
    ['the page that a redirect leads to', () => goTo('/redirected', { replaceUrl: true }), false, 1],
    ['the page under a panel by closing that', () => goTo('/', { info: PUTS_AWAY }), false, 1],
    ['another page', () => goTo('/elsewhere'), false, 0],
    ['a panel', () => TestBed.inject(ServiceBus).publish('right-panel:opened', 'todos'), false, 0],
    ['another page, while something urgent waits', () => goTo('/elsewhere'), true, 1],
  ])('come late to somebody who has meanwhile opened %s', async (_, act, isUrgent, times) => {
    const loading = Promise.withResolvers<Type<unknown>>();
    open.mockReset();
    const answer = TestBed.inject(LoadedDialogs).ask(() => loading.promise, { isUrgent });
    await act();
    loading.resolve(Page);
    await answer;
    expect(open).toHaveBeenCalledTimes(times);
  });
});

const goTo = (path: string, extras?: NavigationBehaviorOptions) =>
  TestBed.inject(Router).navigateByUrl(path, extras);
