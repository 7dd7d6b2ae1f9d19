import { BrowserStorageService as Storage } from './browser-storage.service';

describe('BrowserStorageService', () => {
  afterEach(() => {
    vi.restoreAllMocks();
    localStorage.clear();
  });

  it('stores compact JSON under the prefixed key and leaves other texts alone', () => {
    const cases = {
      '{ "a": [1, 2] }': '{"a":[1,2]}',
      ' true ': 'true',
      'plain text': 'plain text',
      '12345678901234567890': '12345678901234567890',
      '1.50': '1.50',
    };
    for (const [written, stored] of Object.entries(cases)) {
      Storage.setLocalStorageItem('theme', written);
      expect(localStorage.getItem('halvio-ui-theme')).toBe(stored);
      expect(Storage.getLocalStorageItem('theme')).toBe(stored);
    }
    Storage.setLocalStorageItem('theme', 'jay', 'user-1');
    expect(localStorage.getItem('user-1-theme')).toBe('jay');
  });

  it('answers with the newest value when the storage is full, and still reads the others', () => {
    localStorage.setItem('halvio-ui-earlier', 'kept');
    Storage.setLocalStorageItem('draft', 'short');
    vi.spyOn(console, 'warn').mockReturnValue();
    const setItem = vi.spyOn(globalThis.Storage.prototype, 'setItem').mockImplementation(() => {
      throw new DOMException('full', 'QuotaExceededError');
    });
    Storage.setLocalStorageItem('draft', 'long');
    expect(Storage.getLocalStorageItem('draft')).toBe('long');
    expect(Storage.getLocalStorageItem('earlier')).toBe('kept');
    setItem.mockRestore();
    Storage.setLocalStorageItem('draft', 'short again');
    expect(localStorage.getItem('halvio-ui-draft')).toBe('short again');
  });

  it('goes on in memory once the browser refuses storage', async () => {
    vi.resetModules();
    const { BrowserStorageService } = await import('./browser-storage.service');
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(window, 'sessionStorage', 'get').mockImplementation(() => {
      throw new DOMException('refused');
    });
    BrowserStorageService.setSessionStorageItem('a', '1');
    expect(BrowserStorageService.getSessionStorageItem('a')).toBe('1');
    expect(warn).toHaveBeenCalledOnce();
  });

  it.each([
    ['/', '/embed', true],
    ['/s/', '/s/embed/full/7', true],
    ['/', '/s/embed', false],
    ['/', '/embedded', false],
    ['/', '/channel/embed/7', false],
  ])('below %s leaves the storage of the browser alone at %s: %s', async (base, address, isEmbedded) => {
    history.replaceState(null, '', address);
    document.head.append(Object.assign(document.createElement('base'), { href: base }));
    vi.resetModules();
    const { BrowserStorageService } = await import('./browser-storage.service');
    document.querySelector('base')?.remove();
    vi.spyOn(console, 'warn').mockReturnValue();
    BrowserStorageService.setLocalStorageItem('theme', 'jay');
    expect(BrowserStorageService.getLocalStorageItem('theme')).toBe('jay');
    expect(localStorage.getItem('halvio-ui-theme')).toBe(isEmbedded ? null : 'jay');
  });
});
