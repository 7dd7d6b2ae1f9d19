import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { EmbeddedPage } from '@client/core/environment/embedded-page';

import { ThemeIntrospectionService } from './theme-introspection.service';
import { EffectiveThemeMode, ThemeDefinition } from './theme-rules';
import { ThemeService } from './theme.service';

const KNOWN_THEMES = (['light', 'dark'] as const).flatMap((mode) => [
  theme(mode === 'light' ? 'sunshine' : 'moonshine', 'magpie', mode),
  theme(`jay-${mode}`, 'jay', mode),
]);

function theme(id: string, family: string, mode: EffectiveThemeMode): ThemeDefinition {
  return { id, family, mode, name: id, mainColor: '', swatchColor: '' };
}

describe('ThemeService', () => {
  const themes = signal<ThemeDefinition[]>([]);
  const hook = { currentOrgId: () => 'org', saveThemeForCurrentOrg: vi.fn(), saveThemeForAllOrgs: vi.fn() };
  let systemIsDark: boolean;
  let tellSystemChange: (event: { matches: boolean }) => void;

  beforeEach(() => {
    localStorage.clear();
    document.body.className = 'cdk-something';
    themes.set(KNOWN_THEMES);
    systemIsDark = false;
    hook.saveThemeForCurrentOrg.mockReset().mockRejectedValue(new Error('offline'));
    vi.stubGlobal('matchMedia', () => ({
      matches: systemIsDark,
      addEventListener: (_: string, listener: typeof tellSystemChange) => (tellSystemChange = listener),
      removeEventListener: vi.fn(),
    }));
    TestBed.configureTestingModule({
      providers: [
        { provide: EmbeddedPage, useFactory: () => location.pathname.startsWith('/embed/') },
        {
          provide: ThemeIntrospectionService,
          useValue: {
            themes,
            resolveThemeId: (family: string, mode: string) =>
              themes().find((known) => known.family === family && known.mode === mode)?.id,
          },
        },
      ],
    });
  });

  afterEach(() => {
    vi.unstubAllGlobals();
    history.replaceState(null, '', '/');
  });

  function start(stored: Record<string, string> = {}): ThemeService {
    for (const [key, value] of Object.entries(stored)) {
      localStorage.setItem(`halvio-ui-${key}`, value);
    }
    const service = TestBed.inject(ThemeService);
    service.registerPersistence(hook);
    TestBed.tick();
    return service;
  }

  /** Changes the storage as another window of the client would. */
  function storeElsewhere(values: Record<string, string>): void {
    for (const [key, value] of Object.entries(values)) {
      localStorage.setItem(`halvio-ui-${key}`, value);
      window.dispatchEvent(new StorageEvent('storage', { key: `halvio-ui-${key}` }));
    }
  }

  const bodyClass = () => document.body.className.replace('cdk-something', '').trim();
  const stored = () => [
    localStorage.getItem('halvio-ui-theme-family'),
    localStorage.getItem('halvio-ui-theme-mode'),
  ];

  it.each([
    [{}, 'sunshine', ['magpie', 'light']],
    [{ 'theme-family': 'jay', 'theme-mode': 'dark', theme: 'sunshine' }, 'jay-dark', ['jay', 'dark']],
    [{ 'theme-family': 'jay', 'theme-mode': 'dusk' }, 'jay-light', ['jay', 'light']],
    [{ 'theme-family': 'gone', 'theme-mode': 'dark' }, 'moonshine', ['gone', 'dark']],
    [{ 'theme-mode': 'dark' }, 'moonshine', ['magpie', 'dark']],
    [{ theme: 'moonshine' }, 'moonshine', ['magpie', 'dark']],
    [{ theme: 'jay-dark' }, 'jay-dark', ['jay', 'dark']],
    [{ theme: 'gone' }, 'sunshine', ['magpie', 'light']],
  ])('starts from %o as %s', (storage, expectedClass, expectedStorage) => {
    start(storage);
    expect(bodyClass()).toBe(expectedClass);
    expect(stored()).toEqual(expectedStorage);
  });

  it.each([
    ['/embed/chat#theme=moonshine', 'moonshine'],
    ['/embed/chat#theme=jay-dark', 'jay-light'],
    ['/chat#theme=moonshine', 'jay-light'],
  ])('lets an embedding page name its theme: %s', (address, expected) => {
    history.replaceState(null, '', address);
    start({ 'theme-family': 'jay', 'theme-mode': 'light' });
    expect(bodyClass()).toBe(expected);
  });

  it('leaves the look to the site around an embedded page, and the own choice of the person alone', () => {
    history.replaceState(null, '', '/embed/full');
    const service = start();
    service.setTheme('moonshine');
    service.applyFromServer('jay', 'light');
    storeElsewhere({ 'theme-family': 'jay', 'theme-mode': 'light' });
    expect(bodyClass()).toBe('moonshine');
    service.toggleTheme();
    expect(hook.saveThemeForCurrentOrg).not.toHaveBeenCalled();
  });

  it('carries a class it was told before the themes were known, and settles then', () => {
    themes.set([]);
    const service = start({ theme: 'jay-dark' });
    expect(bodyClass()).toBe('jay-dark');
    themes.set(KNOWN_THEMES);
    TestBed.tick();
    expect([service.family(), service.mode(), bodyClass()]).toEqual(['jay', 'dark', 'jay-dark']);
  });

  it('keeps a choice that came after such a class', () => {
    themes.set([]);
    const service = start({ theme: 'jay-dark' });
    service.applyFromServer('magpie', 'light');
    themes.set(KNOWN_THEMES);
    TestBed.tick();
    expect(bodyClass()).toBe('sunshine');
  });

  it('takes no class that the browser would refuse', () => {
    themes.set([]);
    const service = start({ theme: 'jay dark' });
    expect(bodyClass()).toBe('sunshine');
    service.setTheme('');
    expect(bodyClass()).toBe('sunshine');
  });

  it('follows the system only in mode "system", and tells the server nothing of it', () => {
    systemIsDark = true;
    const service = start({ 'theme-family': 'jay', 'theme-mode': 'system' });
    expect(bodyClass()).toBe('jay-dark');
    tellSystemChange({ matches: false });
    expect(bodyClass()).toBe('jay-light');
    expect(hook.saveThemeForCurrentOrg).not.toHaveBeenCalled();

    tellSystemChange({ matches: true });
    service.toggleTheme();
    expect(hook.saveThemeForCurrentOrg.mock.calls).toEqual([['jay', 'light']]);
    tellSystemChange({ matches: true });
    expect(bodyClass()).toBe('jay-light');
  });

  it('takes over at once what another window chose, without an answer', () => {
    const service = start();
    service.applyCustomTheme({ '--brand-text': 'red' });
    storeElsewhere({ 'theme-family': 'jay', 'theme-mode': 'dark' });
    expect(bodyClass()).toBe('jay-dark');
    expect(service.customThemeActive()).toBe(false);
    expect(hook.saveThemeForCurrentOrg).not.toHaveBeenCalled();
  });

  it('leaves to a window in another org what is chosen there', () => {
    start({ 'theme-family': 'jay', 'theme-mode': 'dark' });
    storeElsewhere({ 'theme-org': 'other', 'theme-family': 'magpie', 'theme-mode': 'light' });
    expect(bodyClass()).toBe('jay-dark');
    storeElsewhere({ 'theme-org': 'org' });
    storeElsewhere({ 'theme-mode': 'light' });
    expect(bodyClass()).toBe('sunshine');
  });

  it('forces a family on the page alone', () => {
    const service = start({ 'theme-family': 'jay', 'theme-mode': 'dark' });
    const write = vi.spyOn(Storage.prototype, 'setItem');
    service.forceFamily('magpie');
    expect([bodyClass(), service.family()]).toEqual(['moonshine', 'jay']);
    expect(write.mock.calls.filter(([key]) => key.includes('theme-'))).toEqual([]);
    write.mockRestore();
    expect(hook.saveThemeForCurrentOrg).not.toHaveBeenCalled();
    service.forceFamily();
    expect(bodyClass()).toBe('jay-dark');
  });

  it('lays a custom theme over the body until the next choice', () => {
    const service = start();
    const { style } = document.body;
    service.applyCustomTheme({ '--brand-text': 'red', '--brand-background': 'blue' }, 'draft');
    service.applyCustomTheme({ '--brand-text': 'green' }, 'second draft');
    expect([style.getPropertyValue('--brand-text'), style.length]).toEqual(['green', 1]);
    expect(service.getCustomThemeDraft()).toBe('second draft');
    service.setFamily('jay');
    expect([style.length, service.getCustomThemeDraft()]).toEqual([0, undefined]);
    expect(hook.saveThemeForCurrentOrg.mock.calls).toEqual([['jay', 'light']]);
  });
});
