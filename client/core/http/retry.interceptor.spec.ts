import { HttpClient, provideHttpClient, withInterceptors } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { ServiceBus } from '../bus/service-bus';
import { LoggerService } from '../logging/logger.service';
import { withRetry } from './retry-context';
import { retryInterceptor } from './retry.interceptor';

describe('retryInterceptor', () => {
  let http: HttpTestingController;
  let client: HttpClient;
  let outcome: unknown;
  const warn = vi.fn();

  const send = (method: string, retry?: boolean) => {
    outcome = undefined;
    client
      .request(method, 'api/things', retry === undefined ? {} : { context: withRetry(retry) })
      .subscribe({ next: (body) => (outcome = body), error: ({ status }) => (outcome = status) });
  };
  const answer = (status: number) => {
    const request = http.expectOne('api/things');
    if (status === 0) {
      request.error(new ProgressEvent('error'));
    } else {
      request.flush(status === 200 ? 'data' : null, { status, statusText: 'x' });
    }
  };

  beforeEach(() => {
    vi.useFakeTimers();
    warn.mockClear();
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(withInterceptors([retryInterceptor])),
        provideHttpClientTesting(),
        { provide: LoggerService, useValue: { warn } },
      ],
    });
    http = TestBed.inject(HttpTestingController);
    client = TestBed.inject(HttpClient);
  });

  afterEach(() => {
    http.verify();
    vi.useRealTimers();
  });

  it('brings the data after 1 and 2 s when the service was away for a moment', () => {
    send('GET');
    answer(503);
    vi.advanceTimersByTime(999);
    http.expectNone('api/things');
    vi.advanceTimersByTime(1);
    answer(0);
    vi.advanceTimersByTime(2000);
    answer(200);
    expect(outcome).toBe('data');
    expect(warn.mock.calls.flat()).toEqual([
      'Retrying GET api/things after 503 in 1000ms (1/4)',
      'Retrying GET api/things after 0 in 2000ms (2/4)',
    ]);
  });

  it('fails with the fifth error', () => {
    send('GET');
    for (const delay of [1000, 2000, 4000, 8000]) {
      answer(502);
      vi.advanceTimersByTime(delay);
    }
    answer(504);
    expect(outcome).toBe(504);
  });

  it.each([
    ['POST', 503, undefined, false],
    ['POST', 503, true, true],
    ['GET', 503, false, false],
    ['HEAD', 503, undefined, true],
    ['GET', 500, undefined, false],
    ['GET', 429, undefined, false],
  ])('%s answered %i with retries %s: sent again is %s', (method, status, retry, isSentAgain) => {
    send(method, retry);
    answer(status);
    vi.advanceTimersByTime(1000);
    if (isSentAgain) {
      answer(200);
    }
    expect(outcome).toBe(isSentAgain ? 'data' : status);
  });

  it('ends with the data of the org: at once while it waits, and without a wait afterwards', () => {
    const reset = () => TestBed.inject(ServiceBus).publish('ResetData');
    send('GET');
    answer(503);
    reset();
    expect(outcome).toBe(503);

    send('GET');
    reset();
    answer(503);
    expect(outcome).toBe(503);
  });
});
