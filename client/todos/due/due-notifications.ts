import { Service, inject } from '@angular/core';

import { DateUtils } from '@client/core/dates/date-utils';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { SoundType } from '@client/core/sounds/sound-type';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { TodoReminder } from '@common/protocol/todo-records';

import { TodosPanel } from '../todos-panel';

/** Notifies the person of tasks that are due. A click leads to the to-dos. */
@Service()
export class DueNotifications {
  private readonly sounds = inject(SoundNotificationService);
  private readonly browserWindow = inject(BrowserWindowService);
  private readonly desktop = inject(ElectronServiceBus);
  private readonly panel = inject(TodosPanel);

  async notify({
    type,
    taskId,
    taskText,
    dueDateTime,
    dueDateIncludesTime,
    isSoundMuted,
  }: TodoReminder): Promise<void> {
    const isSoon = type === 'TodoTaskDueSoon';
    const kind = isSoon ? 'DueSoon' : 'Due';
    const due = DateUtils.formatRelativeDueDate(new Date(dueDateTime), new Date(), dueDateIncludesTime);
    if (!isSoundMuted) {
      this.sounds.play(SoundType.NewMessage);
    }
    this.browserWindow.showNotification(
      `todo-due-${taskId}-${kind}`,
      isSoon ? 'To do due soon' : 'To do due',
      isSoon ? `${taskText} — due ${due.toLowerCase()}` : taskText,
      () => {
        this.desktop.focusWindow();
        this.panel.show();
      },
    );
  }
}
