import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { signalState } from '@ngrx/signals';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { Generation } from '@client/core/facade/generation';
import { FeedbackRecorder, provideFeedbackRecorder } from '@client/core/feedback/testing/feedback-recorder';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { ThemeService } from '@client/ui-kit/theme/theme.service';
import { ALL_CALL_SOUNDS } from '@common/sounds/call-sounds';

import { ChatStore } from '../chat-store';
import { initialFacadeState } from '../halvio-facade-state';
import { GlobalUserSettings } from './global-user-settings';
import { OrgUserSettings, ThemePersistence } from './org-user-settings';

describe('the settings of a person', () => {
  const feedback = new FeedbackRecorder();
  const theme = { applyFromServer: vi.fn(), applyLegacyGlobalTheme: vi.fn() };
  const setSoundEnabled = vi.fn();
  let http: HttpTestingController;
  let store: ChatStore;

  beforeEach(() => {
    TestBed.configureTestingModule({
      providers: [
        provideHttpClient(),
        provideHttpClientTesting(),
        provideFeedbackRecorder(feedback),
        { provide: LoggerService, useValue: { error: vi.fn() } },
        { provide: LocationConfigService, useValue: { electronProtocol: 'halvio' } },
        { provide: AuthFacade, useValue: { currentOrgId: signal('o'), hasPermission: () => signal(true) } },
        { provide: ThemeService, useValue: theme },
        { provide: SoundNotificationService, useValue: { setSoundEnabled } },
      ],
    });
    http = TestBed.inject(HttpTestingController);
    store = new ChatStore(
      signalState(initialFacadeState),
      new Generation(),
      () => '',
      () => undefined,
    );
  });

  const turn = () => new Promise((resolve) => setTimeout(resolve));

  it('never saves sounds that were only guessed because the own ones could not be read', async () => {
    const settings = TestBed.runInInjectionContext(() => new GlobalUserSettings(store));
    const loading = settings.getGlobalHalvioUserSettings();
    http.expectOne('api/v1/user/halvioSettings').flush(null, { status: 500, statusText: 'down' });
    await loading;
    expect(setSoundEnabled).toHaveBeenCalledWith('CallRinging1', true);

    const guessed = { ...ALL_CALL_SOUNDS, callRingtone: 0 };
    const callUserSettings = { desktopSoundConfig: guessed, mobileSoundConfig: guessed };
    await expect(settings.updateGlobalHalvioUserSettings({ callUserSettings })).rejects.toThrow();
    // Instead of saving, the store reads the settings once more.
    http.expectOne({ method: 'GET', url: 'api/v1/user/halvioSettings' }).flush({ callUserSettings });
    await turn();
    const saving = settings.updateGlobalHalvioUserSettings({ callUserSettings });
    await turn();
    http.expectOne({ method: 'PUT', url: 'api/v1/user/halvioSettings' }).flush(null);
    await saving;
    expect(setSoundEnabled).toHaveBeenLastCalledWith('OutgoingRingtone', true);
    expect(setSoundEnabled).toHaveBeenCalledWith('CallRinging1', false);
  });

  it('keeps all of several quick choices of sounds, saved one after the other, or none', async () => {
    const settings = TestBed.runInInjectionContext(() => new GlobalUserSettings(store));
    const url = 'api/v1/user/halvioSettings';
    const without = (...sounds: readonly string[]) => {
      const config = { ...ALL_CALL_SOUNDS, ...Object.fromEntries(sounds.map((sound) => [sound, false])) };
      return { callUserSettings: { desktopSoundConfig: config, mobileSoundConfig: config } };
    };
    void settings.getGlobalHalvioUserSettings();
    http.expectOne({ method: 'GET', url }).flush(without());
    await turn();
    const choices = [without('callEndEnabled'), without('callEndEnabled', 'reactionEnabled')] as const;
    const refused = Promise.allSettled(choices.map(settings.updateGlobalHalvioUserSettings));
    for (const choice of choices) {
      await turn();
      const save = http.expectOne({ method: 'PUT', url });
      expect(save.request.body).toEqual(choice);
      save.flush(null, { status: 400, statusText: 'Refused' });
    }
    await refused;
    expect(store.state.globalHalvioUserSettings()).toEqual(without());

    const saved = Promise.all(choices.map(settings.updateGlobalHalvioUserSettings));
    for (const choice of choices) {
      await turn();
      const save = http.expectOne({ method: 'PUT', url });
      expect(save.request.body).toEqual(choice);
      settings.socketHandlers.GlobalHalvioUserSettingsUpdated?.({
        type: 'GlobalHalvioUserSettingsUpdated',
        ...choices[0],
      });
      expect(store.state.globalHalvioUserSettings()).toEqual(choices[1]);
      save.flush(null);
    }
    await saved;
  });

  it('tells whoever signs in next nothing of a choice that could not be saved', async () => {
    const settings = TestBed.runInInjectionContext(() => new GlobalUserSettings(store));
    const url = 'api/v1/user/halvioSettings';
    const callUserSettings = { desktopSoundConfig: ALL_CALL_SOUNDS, mobileSoundConfig: ALL_CALL_SOUNDS };
    void settings.getGlobalHalvioUserSettings();
    http.expectOne({ method: 'GET', url }).flush({ callUserSettings });
    await turn();
    const toasts = feedback.errors.length;
    const refused = expect(
      settings.updateGlobalHalvioUserSettings({ callUserSettings }),
    ).rejects.toBeDefined();
    await turn();
    store.generation.onReset();
    http.expectOne({ method: 'PUT', url }).flush(null, { status: 400, statusText: 'Refused' });
    await refused;
    expect(feedback.errors).toHaveLength(toasts);
  });

  it('saves the theme beside what else is there, and one change after the other', async () => {
    const settings = TestBed.runInInjectionContext(() => new OrgUserSettings(store));
    const persistence = TestBed.runInInjectionContext(() => new ThemePersistence(store, settings));
    const url = 'api/v1/orgs/[org]/user/halvioSettings';
    const order = [{ spaceId: 's', displayOrder: 1 }];
    // An event may name a part of the record only.
    settings.socketHandlers.HalvioSettingsUpdated?.({ type: 'HalvioSettingsUpdated', themeFamily: 'Jay' });
    void persistence.saveThemeForCurrentOrg('magpie', 'dark');
    const moved = settings.patchHalvioUserSettings({ halvioOrder: order });
    await turn();
    expect(settings.shown()).toMatchObject({ themeFamily: 'Magpie', halvioOrder: order });
    http.expectOne({ method: 'GET', url }).flush({ halvioOrientation: 'left' });
    await turn();
    const theme = { halvioOrientation: 'left', themeFamily: 'Magpie', themeMode: 'Dark' };
    const first = http.expectOne({ method: 'PUT', url });
    expect(first.request.body).toEqual(theme);
    first.flush(null);
    await turn();
    // The event about the first change doesn't know the second one yet.
    settings.socketHandlers.HalvioSettingsUpdated?.({ type: 'HalvioSettingsUpdated', halvioOrder: [] });
    expect(settings.shown().halvioOrder).toEqual(order);
    const second = http.expectOne({ method: 'PUT', url });
    expect(second.request.body).toEqual({ ...theme, halvioOrder: order });
    second.flush(null);
    await expect(moved).resolves.toBe(true);
  });

  it("sends nothing when the rest of the record can't be read", async () => {
    const settings = TestBed.runInInjectionContext(() => new OrgUserSettings(store));
    const saved = settings.patchHalvioUserSettings({ themeFamily: 'Jay' });
    await turn();
    http.expectOne(() => true).flush(null, { status: 500, statusText: 'down' });
    await expect(saved).resolves.toBe(false);
    http.verify();
  });
});
