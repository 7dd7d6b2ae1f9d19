import { Service, inject } from '@angular/core';

import type { DesktopBridge, EditRole } from '@common/desktop/desktop-bridge';
import type { MenuAction } from '@common/menu/app-menu';

import { Feedback } from '../feedback/feedback';
import { GlobalShortcutService } from '../shortcuts/global-shortcut.service';
import { BrowserWindowService } from '../window/browser-window.service';
import { WritingGate } from '../window/writing-gate';
import { desktopBridge } from './desktop-bridge-of-page';
import { EditTarget } from './edit-target';
import { ElectronServiceBus } from './electron-service-bus';

const CLEAR_APP_DATA = {
  title: 'Clear app data?',
  message:
    'This will reset Halvio on your device by clearing things like your theme, saved login, and last viewed channel.\n\nIt won’t affect your account or any of your messages. After clearing, the app will restart.',
  messageIsSecondary: true,
  dangerButton: 'Clear & Restart',
  primaryButton: undefined,
};

/** The host forgets older notifications, whose clicks don't arrive any more. */
const MAX_CLICKABLE_NOTIFICATIONS = 100;

/** Carries out in the page what the desktop's menus and keys ask for, and has the host show notifications. */
@Service()
export class DesktopCommands {
  private readonly desktop = inject(ElectronServiceBus);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly shortcuts = inject(GlobalShortcutService);
  private readonly feedback = inject(Feedback);
  private readonly editTarget = inject(EditTarget);
  private readonly writing = inject(WritingGate);
  private readonly actions = this.actionsOf(desktopBridge());
  private readonly notificationClicks = new Map<string, () => void>();

  /** Runs once a page and does nothing outside the desktop app. */
  listen(): void {
    const bridge = desktopBridge();
    if (!bridge) {
      return;
    }
    bridge.onMenuAction((action) => this.handleMenuAction(action as MenuAction));
    bridge.createChannel(() => this.handleMenuAction('create-channel'));
    bridge.createDM(() => this.handleMenuAction('create-dm'));
    bridge.changeLogLevel((level) => this.feedback.showSuccess(`Log level changed to ${level}`));
    bridge.toggleBlueGreenApi(() => {
      this.desktop.swapBlueGreenApi();
      this.feedback.showSuccess(`Now Targeting ${this.desktop.targetsBlueApi() ? 'Blue' : 'Green'} API`);
    });
    this.browserWindow.registerNotificationOverride((id, title, body, onClick, icon) => {
      if (onClick) {
        this.notificationClicks.set(id, onClick);
        const [oldest = id] = this.notificationClicks.keys();
        if (this.notificationClicks.size > MAX_CLICKABLE_NOTIFICATIONS) {
          this.notificationClicks.delete(oldest);
        }
      }
      bridge.sendNotification(id, title, body, icon);
    });
    bridge.notificationClicked((id) => {
      const run = this.notificationClicks.get(id);
      this.notificationClicks.delete(id);
      run?.();
    });
  }

  handleMenuAction(action: MenuAction): void {
    this.writing.leadOn();
    this.actions[action]?.();
  }

  private actionsOf(bridge: DesktopBridge | undefined): Partial<Record<MenuAction, () => void>> {
    if (!bridge) {
      return {};
    }
    const { shortcuts } = this;
    const edit = (role: EditRole) => () => this.editTarget.performRole(role);
    return {
      exit: () => bridge.quit(),
      'create-channel': () => shortcuts.openCreateChannelDialog(),
      'create-dm': () => shortcuts.openCreateDMDialog(),
      'all-organizations': () => shortcuts.openAllOrganizations(),
      'toggle-todos': () => shortcuts.openTodos(),
      'go-to': () => shortcuts.goTo(),
      'mark-all-read': () => shortcuts.markAllRead(),
      find: () => shortcuts.goToFind(),
      'open-documentation': () => shortcuts.openDocumentation(),
      undo: edit('undo'),
      redo: edit('redo'),
      cut: edit('cut'),
      copy: edit('copy'),
      paste: edit('paste'),
      'select-all': edit('selectAll'),
      reload: () => this.browserWindow.refreshPage(),
      'force-reload': () => bridge.restartApp(),
      minimize: () => bridge.minimize(),
      maximize: () => bridge.maximize(),
      'download-logs': () => bridge.downloadLogFile(),
      'clear-app-data': () => void this.feedback.confirm(CLEAR_APP_DATA, () => bridge.clearAppData()),
      'go-back': () => this.desktop.goBack(),
      'go-forward': () => this.desktop.goForward(),
    };
  }
}
