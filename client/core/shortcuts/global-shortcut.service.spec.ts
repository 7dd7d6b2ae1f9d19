import { TestBed } from '@angular/core/testing';

import { GlobalShortcutBusEvents } from '@common/shortcuts/shortcuts';

import { ServiceBus } from '../bus/service-bus';
import { WindowToken } from '../environment/window-token';
import { GlobalShortcutService } from './global-shortcut.service';

const WINDOWS = 'Mozilla/5.0 (Windows NT 10.0; Win64; x64)';
const MAC = 'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7)';

function configure(userAgent: string) {
  const page = new EventTarget();
  TestBed.configureTestingModule({
    providers: [{ provide: WindowToken, useValue: Object.assign(page, { navigator: { userAgent } }) }],
  });
  const heard: string[] = [];
  for (const name of Object.values(GlobalShortcutBusEvents)) {
    TestBed.inject(ServiceBus)
      .on(name)
      .subscribe(() => heard.push(name));
  }
  const shortcuts = TestBed.inject(GlobalShortcutService);
  shortcuts.listenForShortcuts();
  const press = (init: KeyboardEventInit) => {
    const event = new KeyboardEvent('keydown', { cancelable: true, ...init });
    page.dispatchEvent(event);
    return { heard: heard.splice(0), isTaken: event.defaultPrevented };
  };
  return { shortcuts, press };
}

const control = { ctrlKey: true, altKey: true };
const command = { metaKey: true, altKey: true };

describe('GlobalShortcutService', () => {
  it.each<[string, string, KeyboardEventInit, string[]]>([
    ['Control+Alt+F', WINDOWS, { ...control, key: 'f', code: 'KeyF' }, ['Find']],
    [
      'Control+Shift+Alt+N',
      WINDOWS,
      { ...control, shiftKey: true, key: 'N', code: 'KeyN' },
      ['CreateChannel'],
    ],
    ['Control+Alt+N', WINDOWS, { ...control, key: 'n', code: 'KeyN' }, ['CreateDM']],
    ['Control+Alt+F on a Hebrew keyboard', WINDOWS, { ...control, key: 'כ', code: 'KeyF' }, ['Find']],
    [
      'AltGr+F, which types a letter there,',
      WINDOWS,
      { ...control, key: 'כ', code: 'KeyF', modifierAltGraph: true },
      [],
    ],
    ['Control+F, the browser’s own search,', WINDOWS, { ctrlKey: true, key: 'f', code: 'KeyF' }, []],
    ['Windows key+Alt+F', WINDOWS, { ...command, key: 'f', code: 'KeyF' }, []],
    ['Command+Option+G, which types ©,', MAC, { ...command, key: '©', code: 'KeyG' }, ['GoTo']],
  ])('%s runs its command', (_, userAgent, keys, events) => {
    expect(configure(userAgent).press(keys)).toEqual({ heard: events, isTaken: events.length > 0 });
  });

  it('runs a held combination once', () => {
    const { press } = configure(WINDOWS);
    const held = press({ ...control, key: 't', code: 'KeyT', repeat: true });
    expect(held).toEqual({ heard: [], isTaken: true });
  });

  it('writes the keys as the system in use does', () => {
    const onMac = configure(MAC).shortcuts;
    expect(onMac.getAccelerator('createChannel', false, false)).toBe('⌘⇧⌥N');
    expect(onMac.getAccelerator('createChannel', true, true)).toBe('⌘⇧N');
    expect(onMac.getAccelerator('createChannel', true, false)).toBe('Ctrl+⇧+N');
    expect(onMac.getAccelerator('toString', false, false)).toBe('');
  });
});
