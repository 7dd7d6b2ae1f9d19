import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { ElectronServiceBus } from '../desktop-bridge/electron-service-bus';
import { Environment, environment } from '../environment/environment';
import { WindowToken } from '../environment/window-token';
import { BrowserWindowService } from '../window/browser-window.service';
import { LocationConfigService } from './location-config.service';

const uri = {
  apiBase: 'https://chat.example/',
  blueApiBase: 'https://blue.example/',
  webSocket: 'wss://socket.example',
  blueWebSocket: 'wss://blue-socket.example',
  appDownload: 'https://chat.example/downloads',
  blueAppDownload: 'https://blue.example/downloads',
  stytchApi: 'https://auth.example',
  electronProtocol: 'halvio',
};

function configure(address: string, desktop = { isElectronApp: false, targetsBlueApi: signal(false) }) {
  const registerApiUrl = vi.fn();
  TestBed.configureTestingModule({
    providers: [
      { provide: environment, useValue: { uri } as Environment },
      { provide: WindowToken, useValue: { location: new URL(address) } },
      { provide: BrowserWindowService, useValue: { registerApiUrl } },
      { provide: ElectronServiceBus, useValue: desktop },
    ],
  });
  return { config: TestBed.inject(LocationConfigService), registerApiUrl };
}

describe('LocationConfigService', () => {
  it.each([
    ['https://chat.example/s/login', 'https://chat.example/', 'https://chat.example/s'],
    ['https://blue-7.example/s/', 'https://blue.example/', 'https://blue.example/s'],
    ['http://localhost:4200/', 'https://blue.example/', 'http://localhost:4200'],
  ])('%s talks to %s and lives at %s', (address, baseApiUrl, appBase) => {
    const { config, registerApiUrl } = configure(address);
    expect(config).toMatchObject({ baseApiUrl, appBase, browserLoginBase: `${appBase}/login` });
    expect(config.appHome).toBe(new URL(appBase).origin);
    expect(registerApiUrl).toHaveBeenLastCalledWith(baseApiUrl);
  });

  it('keeps the pages of a preview build inside it, but not the ways back from a sign-in', () => {
    const { config } = configure('https://chat.example/pr/77/app/channels');
    expect(config).toMatchObject({
      prNumber: '77',
      assetsLocation: 'https://chat.example/pr/77/app/assets',
      callStandaloneBase: 'https://chat.example/pr/77/app/calls',
      browserLoginBase: 'https://chat.example/s/login',
    });
  });

  it('moves only the API and the socket when the desktop switches its backend', () => {
    const targetsBlueApi = signal(false);
    const { config } = configure('file:///app/index.html', { isElectronApp: true, targetsBlueApi });
    targetsBlueApi.set(true);
    TestBed.tick();
    expect(config).toMatchObject({
      baseApiUrl: uri.blueApiBase,
      socketUrl: uri.blueWebSocket,
      appDownloadLocation: uri.appDownload,
      appBase: 'https://chat.example/s',
    });
  });
});
