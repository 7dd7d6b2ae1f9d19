import { computed, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { startSignedIn } from '@client/orgs/testing/signed-in-page';
import { TodoDueCounts, TodoReminder } from '@common/protocol/todo-records';

import { TodosApi } from '../api/todos-api';
import { TodosPanel } from '../todos-panel';
import { TodoDueFacade } from './todo-due.facade';

const REMINDER: TodoReminder = {
  type: 'TodoTaskDueSoon',
  taskId: '42',
  taskText: 'Send report',
  dueDateTime: new Date(2027, 0, 4, 15, 5).toISOString(),
  dueDateIncludesTime: true,
  isSoundMuted: false,
};

async function start() {
  const hasTodos = signal(true);
  const getTodoDueCounts = vi.fn(async (): Promise<TodoDueCounts> => ({ pastDue: 0, dueSoon: 3 }));
  const play = vi.fn();
  const page = startSignedIn([
    { provide: TodosApi, useValue: { getTodoDueCounts } },
    { provide: LaunchDarklyFacade, useValue: { hasFlag: () => hasTodos } },
    { provide: SoundNotificationService, useValue: { play } },
  ]);
  vi.setSystemTime(new Date(2027, 0, 4, 9));
  Object.assign(TestBed.inject(AuthFacade), { isAuthenticated: computed(() => true) });
  const showNotification = vi.fn();
  Object.assign(TestBed.inject(BrowserWindowService), { showNotification });
  const due = TestBed.inject(TodoDueFacade);
  await page.pass(1000);
  getTodoDueCounts.mockClear();
  const push = (message: object) =>
    page.bus.publish('MessageReceived', message as TodoReminder & Record<string, unknown>);
  return { ...page, hasTodos, getTodoDueCounts, showNotification, play, due, push };
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('counts once after many changes, and not after those of an order', async () => {
  const { due, getTodoDueCounts, push, pass } = await start();
  expect([due.dueBadgeCount(), due.dueBadgeColor()]).toEqual([3, 'Warning']);
  getTodoDueCounts.mockResolvedValue({ pastDue: 2, dueSoon: 3 });
  for (let count = 0; count < 5; count++) {
    push({ type: 'TodoTaskUpdated', todoId: 'a' });
    await pass(300);
  }
  expect(getTodoDueCounts).not.toHaveBeenCalled();
  await pass(100);
  push({ type: 'TodosRebalanced', parentGroupId: 'home' });
  await pass(1000);
  expect(getTodoDueCounts).toHaveBeenCalledTimes(1);
  expect([due.dueBadgeCount(), due.dueBadgeColor()]).toEqual([2, 'Critical']);
});

it('reminds with a sound, and leads to the to-dos', async () => {
  const { showNotification, play, push, pass } = await start();
  push(REMINDER);
  push({ ...REMINDER, type: 'TodoTaskDue', isSoundMuted: true });
  await vi.waitFor(() => expect(showNotification).toHaveBeenCalledTimes(2));
  expect(showNotification.mock.calls.map((call) => call.slice(0, 3))).toEqual([
    ['todo-due-42-DueSoon', 'To do due soon', 'Send report — due today 3:05pm'],
    ['todo-due-42-Due', 'To do due', 'Send report'],
  ]);
  expect(play).toHaveBeenCalledTimes(1);
  await pass();
});

it('says nothing while to-dos are switched off', async () => {
  const { hasTodos, getTodoDueCounts, showNotification, push, pass } = await start();
  hasTodos.set(false);
  push(REMINDER);
  await pass(1000);
  expect([getTodoDueCounts, showNotification].map(({ mock }) => mock.calls.length)).toEqual([0, 0]);
  expect(TestBed.inject(TodosPanel).isVisible()).toBe(false);
});
