import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';

import { ServiceBus } from '../bus/service-bus';
import { Identity } from '../session/identity';
import { AskedAhead, askedAheadInterceptor } from './asked-ahead';

function start() {
  const userId = signal('ann');
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(withInterceptors([askedAheadInterceptor])),
      provideHttpClientTesting(),
      { provide: Identity, useValue: { userId } },
    ],
  });
  const client = TestBed.inject(HttpClient);
  const http = TestBed.inject(HttpTestingController);
  const read = () => firstValueFrom(client.get('/rights'));
  void TestBed.inject(AskedAhead).ask(read);
  return { http, read, userId, ahead: http.expectOne('/rights') };
}

it.each(['before', 'after'])('gives an answer that was asked for ahead once, %s it arrives', async (time) => {
  const { http, read, ahead } = start();
  const early = time === 'before' && read();
  ahead.flush('first');
  await expect(early || read()).resolves.toBe('first');
  const second = read();
  http.expectOne('/rights').flush('second');
  await expect(second).resolves.toBe('second');
});

it.each(['before', 'after'])('asks again where that has failed %s somebody needed it', async (time) => {
  const { http, read, ahead } = start();
  const early = time === 'before' && read();
  ahead.flush('refused', { status: 403, statusText: 'Forbidden' });
  const answer = early || read();
  http.expectOne('/rights').flush('now');
  await expect(answer).resolves.toBe('now');
});

it.each(['FirstSocketConnected', 'ResetData'] as const)('asks again after %s', async (event) => {
  const { http, read, ahead } = start();
  ahead.flush('old');
  TestBed.inject(ServiceBus).publish(event);
  const answer = read();
  http.expectOne('/rights').flush('new');
  await expect(answer).resolves.toBe('new');
});

it('keeps an answer for 10 s, however late it was asked for', async () => {
  vi.useFakeTimers();
  const { http, read, ahead } = start();
  ahead.flush('first');
  vi.advanceTimersByTime(60_000);
  void TestBed.inject(AskedAhead).ask(read);
  http.expectOne('/rights').flush('old');
  vi.advanceTimersByTime(10_000);
  const answer = read();
  http.expectOne('/rights').flush('new');
  await expect(answer).resolves.toBe('new');
  vi.useRealTimers();
});

it('gives nobody an answer that somebody else has asked for', async () => {
  const { http, read, userId, ahead } = start();
  ahead.flush('old');
  userId.set('ben');
  const answer = read();
  http.expectOne('/rights').flush('new');
  await expect(answer).resolves.toBe('new');
});
