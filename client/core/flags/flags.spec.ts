import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { ActivatedRouteSnapshot, RouterStateSnapshot } from '@angular/router';

import { ServiceBus } from '../bus/service-bus';
import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { environment } from '../environment/environment';
import { FirstScreen } from '../first-screen/first-screen';
import { WindowToken } from '../environment/window-token';
import { LocationConfigService } from '../location/location-config.service';
import { AppVersionService } from '../logging/app-version.service';
import { FeatureFlag } from './feature-flag';
import { featureFlagGuard } from './feature-flag.guard';
import { LaunchDarklyFacade } from './launch-darkly.facade';

const kit = vi.hoisted(() => ({ clients: [] as FakeClient[] }));

interface FakeClient {
  readonly context: { readonly key: string };
  readonly say: (event: string, flags?: Record<string, unknown>) => void;
  isOpen: boolean;
  timesAsked: number;
}

vi.mock('launchdarkly-js-client-sdk', () => ({
  basicLogger: () => undefined,
  initialize: (_id: string, context: FakeClient['context']) => {
    const handlers = new Map<string, (value?: unknown) => void>();
    let values = {};
    const client: FakeClient = {
      context,
      isOpen: true,
      timesAsked: 1,
      say: (event, flags = {}) => {
        values = flags;
        handlers.get(event)?.(flags);
      },
    };
    kit.clients.push(client);
    return {
      on: (event: string, handler: () => void) => handlers.set(event, handler),
      allFlags: () => values,
      getContext: () => context,
      identify: async () => void client.timesAsked++,
      close: async () => (client.isOpen = false),
    };
  },
}));

function start() {
  kit.clients.length = 0;
  const setSearchEnabled = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: environment, useValue: { ldClientId: 'id', uri: {} } },
      { provide: WindowToken, useValue: window },
      { provide: LocationConfigService, useValue: { isLocalhost: true } },
      { provide: AppVersionService, useValue: { clientVersion: signal('1') } },
      { provide: ElectronServiceBus, useValue: { setSearchEnabled, logError: vi.fn() } },
    ],
  });
  return { flags: TestBed.inject(LaunchDarklyFacade), setSearchEnabled };
}

describe('feature flags', () => {
  beforeEach(() => localStorage.clear());

  it('come from one client, however often the session is renewed; another org gets another one', async () => {
    const { flags } = start();
    for (let times = 0; times < 10; times++) {
      void flags.initialize('ann', 'org-1', 'ann@northwind.example');
    }
    await vi.waitFor(() => expect(kit.clients).toHaveLength(1));
    await flags.initialize('ann', 'org-1', 'ann@northwind.example');
    await flags.initialize('ann-2', 'org-2', 'ann@northwind.example');
    expect(kit.clients.map(({ context, isOpen }) => [context.key, isOpen])).toEqual([
      ['ann', false],
      ['ann-2', true],
    ]);
  });

  it('follow the service, and stay when it fails; the next renewal asks again', async () => {
    const { flags, setSearchEnabled } = start();
    vi.spyOn(console, 'error').mockReturnValue();
    await flags.initialize('ann', 'org-1', 'ann@northwind.example');
    expect(flags.hasLoadedFlags()).toBe(false);
    kit.clients[0]?.say('initialized', { [FeatureFlag.EnableSearch]: true });
    expect(flags.hasFlag(FeatureFlag.EnableSearch)()).toBe(true);
    expect(flags.hasFlag(FeatureFlag.EnableTodos)()).toBe(false);
    expect(setSearchEnabled).toHaveBeenLastCalledWith(true);

    kit.clients[0]?.say('failed');
    expect(flags.hasFlag(FeatureFlag.EnableSearch)()).toBe(true);
    await flags.initialize('ann', 'org-1', 'ann@northwind.example');
    expect(kit.clients.map(({ isOpen }) => isOpen)).toEqual([false, true]);
  });

  it('are asked for again when the service has changed them, and after a gap in the connection', async () => {
    const { flags } = start();
    const bus = TestBed.inject(ServiceBus);
    const change = () => bus.publish('MessageReceived', { type: 'FeatureFlagsChanged' });
    change();
    await flags.initialize('ann', 'org-1', 'ann@northwind.example');
    change();
    bus.publish('MessageReceived', { type: 'TodoCreated' });
    bus.publish('BackOnline');
    expect(kit.clients.map(({ timesAsked }) => timesAsked)).toEqual([3]);
  });

  it('are those of the last visit until the first screen stands, each person having their own', async () => {
    const { flags } = start();
    await flags.initialize('ann', 'org-1', 'ann@northwind.example');
    kit.clients[0]?.say('initialized', { [FeatureFlag.EnableTodos]: true });

    TestBed.resetTestingModule();
    const { flags: later } = start();
    const firstScreen = TestBed.inject(FirstScreen);
    firstScreen.begin();
    void later.initialize('ann', 'org-1', 'ann@northwind.example');
    expect(later.hasFlag(FeatureFlag.EnableTodos)()).toBe(true);
    expect([later.hasLoadedFlags(), kit.clients.length]).toEqual([false, 0]);
    firstScreen.drawn();
    await vi.waitFor(() => expect(kit.clients).toHaveLength(1));
    kit.clients[0]?.say('initialized', {});
    expect(later.hasFlag(FeatureFlag.EnableTodos)()).toBe(false);

    await later.initialize('ben', 'org-1', 'ben@northwind.example');
    expect(later.hasLoadedFlags()).toBe(false);
    expect(kit.clients.map(({ context }) => context.key)).toEqual(['ann', 'ben']);
  });

  it('open a page as soon as they are known, and keep waiting while their kit is still to come', async () => {
    vi.useFakeTimers();
    const { flags } = start();
    const enter = async (featureFlag: FeatureFlag) => {
      const route = { data: { featureFlag } } as unknown as ActivatedRouteSnapshot;
      const answer = TestBed.runInInjectionContext(() => featureFlagGuard(route, {} as RouterStateSnapshot));
      return String(await answer);
    };
    const [opened, refused] = [vi.fn(), vi.fn()];
    void enter(FeatureFlag.EnableSearch).then(opened);
    await vi.advanceTimersByTimeAsync(20_000);
    expect(opened).not.toHaveBeenCalled();
    await flags.initialize('ann', 'org-1', 'ann@northwind.example');
    await vi.advanceTimersByTimeAsync(4000);
    kit.clients[0]?.say('initialized', { [FeatureFlag.EnableSearch]: true });
    await vi.advanceTimersByTimeAsync(100);
    expect(opened).toHaveBeenCalledWith('true');

    // A flag service that has been asked and doesn't answer holds nobody up for longer.
    await flags.initialize('ann-2', 'org-2', 'ann@northwind.example');
    void enter(FeatureFlag.EnableTodos).then(refused);
    await vi.advanceTimersByTimeAsync(5100);
    expect(refused).toHaveBeenCalledWith('/');
    vi.useRealTimers();
  });
});
