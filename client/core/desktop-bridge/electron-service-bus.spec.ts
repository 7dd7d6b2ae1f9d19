import { TestBed } from '@angular/core/testing';

import { environment } from '../environment/environment';
import { ElectronServiceBus } from './electron-service-bus';

/** Answers every request with its value and remembers every subscription and call. */
function bridgeWith(answers: Record<string, unknown>) {
  const calls: Record<string, unknown[]> = {};
  const bridge = new Proxy(
    {},
    {
      get: (_, name: string) => (argument: unknown) => {
        calls[name] = [...(calls[name] ?? []), argument];
        return name.startsWith('get') ? Promise.resolve(answers[name]) : undefined;
      },
    },
  );
  const send = (name: string, payload?: unknown) =>
    calls[name]?.forEach((callback) => (callback as (payload: unknown) => void)(payload));
  return { bridge, calls, send };
}

describe('ElectronServiceBus', () => {
  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        { provide: environment, useValue: { productName: 'Halvio', uri: { electronProtocol: 'halvio' } } },
      ],
    });
  });

  afterEach(() => vi.unstubAllGlobals());

  it('does nothing in a browser', async () => {
    const desktop = TestBed.inject(ElectronServiceBus);
    desktop.focusWindow();
    await desktop.getHistory();
    expect(desktop.isElectronApp).toBe(false);
    expect(desktop.isWindowVisible()).toBe(true);
    expect(desktop.history()).toEqual({ entries: [], activeIndex: 0 });
  });

  it('follows the host', async () => {
    const { bridge, calls, send } = bridgeWith({ getOSPlatform: 'darwin', getLogLevel: 'warn' });
    vi.stubGlobal('DesktopBridge', bridge);
    const desktop = TestBed.inject(ElectronServiceBus);
    await Promise.resolve();
    expect(desktop.isElectronApp).toBe(true);
    expect(desktop.isMacElectronApp()).toBe(true);
    expect(desktop.isWindowsElectronApp()).toBe(false);

    send('lockScreen');
    send('changeLogLevel', 'debug');
    expect([desktop.isLocked(), desktop.logLevel()]).toEqual([true, 'debug']);
    send('unlockScreen');
    expect(desktop.isLocked()).toBe(false);

    desktop.setSearchEnabled(true);
    expect(calls['setSearchEnabled']).toEqual([true]);
  });

  it('takes a sign-in from the browser only when it is complete, and knows whether it asked for it', async () => {
    const queued = { channel: 'authenticate', payload: 'stytch_token=q&refresh_token=r&trusted_logins=l' };
    const { bridge, send } = bridgeWith({ getPendingDeepLinks: [queued] });
    vi.stubGlobal('DesktopBridge', bridge);
    const desktop = TestBed.inject(ElectronServiceBus);
    await vi.waitFor(() => expect(desktop.authInfo()).toMatchObject({ token: 'q', isExpected: false }));
    desktop.clearAuthInfo();
    desktop.expectSignIn();
    send('authenticate', 'stytch_token=t&refresh_token=&trusted_logins=l');
    expect(desktop.authInfo()).toBeUndefined();
    send('authenticate', 'stytch_token=t&refresh_token=r&trusted_logins=a+b%2B');
    expect(desktop.authInfo()).toEqual({
      token: 't',
      refreshToken: 'r',
      trustedLogins: 'a b+',
      isExpected: true,
    });
    send('authenticate', queued.payload);
    expect(desktop.authInfo()?.isExpected).toBe(false);
    desktop.clearAuthInfo();
    expect(desktop.authInfo()).toBeUndefined();
  });

  it('knows a link to a call, whether it came before the page or after', async () => {
    const queued = { channel: 'onDeepLink', payload: 'halvio://call/first' };
    const { bridge, send } = bridgeWith({ getPendingDeepLinks: [queued] });
    vi.stubGlobal('DesktopBridge', bridge);
    const desktop = TestBed.inject(ElectronServiceBus);
    await vi.waitFor(() => expect(desktop.deepLink()).toEqual({ kind: 'Call', roomId: 'first' }));
    send('onDeepLink', 'halvio://call/second');
    expect(desktop.deepLink()?.roomId).toBe('second');
    desktop.clearDeepLink();
    send('onDeepLink', 'halvio://elsewhere/third');
    expect(desktop.deepLink()).toBeUndefined();
  });
});
