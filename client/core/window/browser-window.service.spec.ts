import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';

import { WindowToken } from '../environment/window-token';
import { BrowserWindowService } from './browser-window.service';

describe('BrowserWindowService', () => {
  let service: BrowserWindowService;
  let http: HttpTestingController;

  beforeEach(() => {
    vi.useFakeTimers();
    TestBed.configureTestingModule({
      providers: [
        { provide: WindowToken, useValue: window },
        provideHttpClient(),
        provideHttpClientTesting(),
      ],
    });
    service = TestBed.inject(BrowserWindowService);
    http = TestBed.inject(HttpTestingController);
    TestBed.tick();
  });

  afterEach(() => vi.useRealTimers());

  it('counts a return of the network after 2 s, with an offline pulse from the second time on', async () => {
    window.dispatchEvent(new Event('online'));
    expect(service.isOnline()).toBe(true);
    await vi.advanceTimersByTimeAsync(2000);

    window.dispatchEvent(new Event('online'));
    expect(service.isOnline()).toBe(false);
    await vi.advanceTimersByTimeAsync(2000);
    expect(service.isOnline()).toBe(true);
  });

  it('stays offline when the network goes away again within the 2 s', async () => {
    window.dispatchEvent(new Event('online'));
    window.dispatchEvent(new Event('offline'));
    await vi.advanceTimersByTimeAsync(2000);
    expect(service.isOnline()).toBe(false);
  });

  it('takes no answer of a poll that was stopped', async () => {
    service.registerApiUrl('http://localhost/');
    service.startOnlinePolling(() => undefined);
    await vi.advanceTimersByTimeAsync(5000);
    service.stopOnlinePolling();
    http.expectOne('api/deployment').error(new ProgressEvent('error'));
    await vi.advanceTimersByTimeAsync(0);
    expect(service.isOnline()).toBe(true);
  });

  it('asks the service every 5 s while polling, and follows its answers', async () => {
    const onAnswer = vi.fn();
    service.startOnlinePolling(onAnswer);
    await vi.advanceTimersByTimeAsync(5000);
    http.expectNone('api/deployment');

    service.registerApiUrl('http://localhost/');
    await vi.advanceTimersByTimeAsync(5000);
    http.expectOne('api/deployment').error(new ProgressEvent('error'));
    await vi.advanceTimersByTimeAsync(0);
    expect(service.isOnline()).toBe(false);

    await vi.advanceTimersByTimeAsync(5000);
    http.expectOne('api/deployment').flush({ status: 'ok' });
    await vi.advanceTimersByTimeAsync(0);
    expect(service.isOnline()).toBe(true);
    expect(onAnswer).toHaveBeenCalledOnce();
  });

  it('refreshes softly: offline for 200 ms, once for any number of calls', async () => {
    service.refreshPage();
    await vi.advanceTimersByTimeAsync(100);
    service.refreshPage();
    expect(service.isOnline()).toBe(false);
    await vi.advanceTimersByTimeAsync(100);
    expect(service.isOnline()).toBe(true);
    expect(service.isRefreshingPage).toBe(false);
  });

  it('stays offline when it refreshes without a network, so that the return of that counts', async () => {
    const network = vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false);
    service.refreshPage();
    await vi.advanceTimersByTimeAsync(200);
    expect(service.isOnline()).toBe(false);
    network.mockRestore();
  });

  it('shortens a long notification, but cuts no emoji in half', () => {
    const shown = vi.fn();
    vi.stubGlobal('Notification', { permission: 'granted' });
    service.registerNotificationOverride((_id, _title, body) => shown(body));
    service.showNotification('1', 'Ben Sato', `${'a'.repeat(99)}🎉 b`);
    expect(shown).toHaveBeenCalledWith(`${'a'.repeat(99)}...`);
    vi.unstubAllGlobals();
  });

  it('asks for notifications at the next click where the browser refuses to ask at another time', async () => {
    const requestPermission = vi.fn().mockResolvedValue('denied');
    vi.stubGlobal('Notification', { permission: 'default', requestPermission });
    service.showNotification('1', 'Ben Sato', 'Morning!');
    service.showNotification('2', 'Ben Sato', 'Coffee?');
    await vi.advanceTimersByTimeAsync(0);
    expect(requestPermission).toHaveBeenCalledTimes(2);

    document.body.click();
    document.body.click();
    expect(requestPermission).toHaveBeenCalledTimes(3);
    vi.unstubAllGlobals();
  });
});
