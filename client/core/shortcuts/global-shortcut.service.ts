import { Service, inject } from '@angular/core';

import { GlobalShortcutBusEvents, SHORTCUTS, ShortcutId } from '@common/shortcuts/shortcuts';

import { ServiceBus } from '../bus/service-bus';
import { WindowToken } from '../environment/window-token';
import { EventUtils } from '../utils/event-utils';
import { KeyboardShortcutUtils } from '../utils/keyboard-shortcut-utils';
import { WritingGate } from '../window/writing-gate';

declare module '@client/core/bus/service-bus' {
  // eslint-disable-next-line @typescript-eslint/no-empty-object-type
  interface BusEvents extends Record<GlobalShortcutBusEvents, void> {}
}

/**
 * Turns the named commands into events on the bus and knows how their keys are written. In a browser it
 * listens for the keys itself; inside the desktop host they arrive as menu actions.
 */
@Service()
export class GlobalShortcutService {
  private readonly window = inject(WindowToken);
  private readonly bus = inject(ServiceBus);
  private readonly writing = inject(WritingGate);
  private readonly isMac = isMacBrowser(this.window.navigator);

  private readonly commands: Readonly<Record<ShortcutId, () => void>> = {
    createChannel: () => this.openCreateChannelDialog(),
    createMessage: () => this.openCreateDMDialog(),
    allOrganizations: () => this.openAllOrganizations(),
    find: () => this.goToFind(),
    goTo: () => this.goTo(),
    documentation: () => this.openDocumentation(),
    todos: () => this.openTodos(),
  };

  private readonly shortcutMap: ReadonlyMap<string, () => void> = new Map(
    Object.entries(SHORTCUTS).map(([id, { browserKeys }]) => [
      this.normalized(browserKeys),
      this.commands[id as ShortcutId],
    ]),
  );

  /** Handles keys in the capture phase, before any element of the page. */
  listenForShortcuts(): void {
    this.window.addEventListener('keydown', (event) => this.onKey(event), { capture: true });
  }

  /** How the keys of a command are shown, such as "⌘⇧N". */
  getAccelerator(id: string, isDesktop: boolean, isMacDesktop: boolean): string {
    const shortcut = Object.hasOwn(SHORTCUTS, id) ? SHORTCUTS[id as ShortcutId] : undefined;
    return isDesktop
      ? KeyboardShortcutUtils.formatKeyboardShortcut(shortcut?.keys, isMacDesktop)
      : KeyboardShortcutUtils.formatKeyboardShortcut(shortcut?.browserKeys, this.isMac);
  }

  openCreateChannelDialog(): void {
    this.bus.publish('CreateChannel');
  }

  openCreateDMDialog(): void {
    this.bus.publish('CreateDM');
  }

  openAllOrganizations(): void {
    this.bus.publish('AllOrganizations');
  }

  goTo(): void {
    this.bus.publish('GoTo');
  }

  goToFind(): void {
    this.bus.publish('Find');
  }

  openDocumentation(): void {
    this.bus.publish('OpenDocumentation');
  }

  openTodos(): void {
    this.bus.publish('Todos');
  }

  markAllRead(): void {
    this.bus.publish('MarkAllRead');
  }

  private onKey(event: KeyboardEvent): void {
    if (EventUtils.isComposing(event)) {
      return;
    }
    // On a Mac, letters typed with Option are other characters, so the physical key is used for them.
    const letter = event.metaKey ? /^Key([A-Z])$/.exec(event.code)?.[1] : undefined;
    const command =
      this.shortcutMap.get(combination(event, EventUtils.commandKey(event))) ??
      this.shortcutMap.get(combination(event, letter));
    if (command) {
      event.preventDefault();
      if (!event.repeat) {
        this.writing.leadOn();
        command();
      }
    }
  }

  private normalized(keys: string): string {
    return sorted(
      keys
        .toLowerCase()
        .replace('cmdorctrl', this.isMac ? 'meta' : 'control')
        .split('+'),
    );
  }
}

function combination(event: KeyboardEvent, key: string | undefined): string {
  const modifiers = [
    event.ctrlKey && 'control',
    event.metaKey && 'meta',
    event.shiftKey && 'shift',
    event.altKey && 'alt',
  ];
  return key ? sorted([...modifiers.filter((name) => name !== false), key.toLowerCase()]) : '';
}

function sorted(keys: readonly string[]): string {
  return keys.toSorted().join('+');
}

function isMacBrowser(navigator: Navigator & { readonly userAgentData?: { readonly platform: string } }) {
  return (navigator.userAgentData?.platform || navigator.userAgent).toLowerCase().includes('mac');
}
