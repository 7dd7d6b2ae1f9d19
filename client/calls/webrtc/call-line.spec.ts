import { FakeSocket } from '@client/core/socket/testing/fake-socket';
import { CALL_TOKEN_LAPSED, CallNotice } from '@common/calls/call-relay';

import { CallLine } from './call-line';

const WELCOME = { type: 'welcome', sessionId: 's', peers: [], iceServers: [] } satisfies CallNotice;

describe('CallLine', () => {
  const handlers = { onNotice: vi.fn(), onBroken: vi.fn(), onGone: vi.fn() };
  let line: CallLine;

  const query = () => Object.fromEntries(new URL(FakeSocket.newest.url).searchParams);
  const pass = (seconds: number) => vi.advanceTimersByTimeAsync(seconds * 1000);

  function open(tokenProvider?: () => Promise<string>): void {
    line = new CallLine({ address: 'https://chat.example/api/', token: 'first', tokenProvider }, handlers);
    line.open();
    welcome();
  }

  function welcome(): void {
    FakeSocket.newest.open();
    FakeSocket.newest.receive(WELCOME);
  }

  beforeEach(() => {
    vi.useFakeTimers();
    vi.stubGlobal('WebSocket', FakeSocket);
    FakeSocket.all = [];
    vi.clearAllMocks();
  });

  it('returns to its session with the newest token', async () => {
    open();
    expect(FakeSocket.newest.url).toBe('wss://chat.example/api/v1/calls/socket?token=first');
    FakeSocket.newest.receive({ type: 'token', token: 'second' });
    FakeSocket.newest.lose();
    expect(handlers.onBroken).toHaveBeenCalledOnce();
    await pass(1);
    expect(query()).toEqual({ token: 'second', session: 's' });
    welcome();
    for (let pong = 0; pong < 5; pong++) {
      await pass(4);
      FakeSocket.newest.receive({ type: 'pong' });
    }
    expect(handlers.onGone).not.toHaveBeenCalled();
  });

  it('notices a network that is gone although the socket stays open', async () => {
    open();
    await pass(11);
    expect(handlers.onBroken).toHaveBeenCalledOnce();
    expect(FakeSocket.all).toHaveLength(2);
    // The service has counted the silence as well.
    await pass(9);
    expect(handlers.onGone).toHaveBeenCalledOnce();
  });

  it('is gone for good after 15 seconds of vain attempts', async () => {
    open();
    FakeSocket.newest.lose();
    for (let second = 0; second < 14; second++) {
      await pass(1);
      FakeSocket.newest.lose();
    }
    expect(handlers.onGone).not.toHaveBeenCalled();
    await pass(1);
    expect(handlers.onGone).toHaveBeenCalledExactlyOnceWith(undefined);
    const attempts = FakeSocket.all.length;
    await pass(10);
    expect(FakeSocket.all).toHaveLength(attempts);
  });

  it('is gone at once when the service says so', async () => {
    open();
    FakeSocket.newest.receive({ type: 'closed', reason: 'removed' });
    FakeSocket.newest.lose();
    await pass(20);
    expect(handlers.onGone).toHaveBeenCalledExactlyOnceWith('removed');
    expect(FakeSocket.all).toHaveLength(1);
  });

  it('gets a new token for one that has lapsed, if it can', async () => {
    open(() => Promise.resolve('fresh'));
    FakeSocket.newest.lose(CALL_TOKEN_LAPSED);
    await pass(1);
    expect(query()).toMatchObject({ token: 'fresh' });

    open();
    FakeSocket.newest.lose(CALL_TOKEN_LAPSED);
    expect(handlers.onGone).toHaveBeenCalledOnce();
  });

  it('says goodbye before it closes, and tells when nobody has heard it', async () => {
    open();
    const { newest } = FakeSocket;
    await line.leave();
    expect([newest.sent.at(-1), newest.closedWith]).toEqual([{ type: 'leave' }, []]);

    open();
    FakeSocket.newest.lose();
    await expect(line.leave()).rejects.toThrow();
    await pass(20);
    expect(handlers.onGone).not.toHaveBeenCalled();
  });
});
