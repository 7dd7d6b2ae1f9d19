import { TestBed } from '@angular/core/testing';
import { Router } from '@angular/router';

import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { BrowserWindowService } from '@client/core/window/browser-window.service';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';

import { ChatPage } from '../../testing/chat-page';
import { PushNotification, PushedNotifications } from './pushed-notifications';

describe('what the service pushes', () => {
  const [play, notify, navigate, switchOrgs] = [vi.fn(), vi.fn(), vi.fn(), vi.fn()];
  const message: PushNotification = {
    type: 'PushNotification',
    notificationType: 'MessagePosted',
    chatId: 'thread',
    orgId: 'org',
    principalOrgId: 'org',
    title: 'Ben',
    message: 'Hello',
    isSoundMuted: false,
    additionalProperties: { parentChannelId: 'plan' },
  };
  let page: ChatPage;
  const push = async (fields: Partial<PushNotification> = {}) => {
    [play, notify].forEach((mock) => mock.mockClear());
    const pushes = TestBed.runInInjectionContext(() => new PushedNotifications());
    await pushes.handle({ ...message, ...fields });
    return { sounds: play.mock.calls.length, notifications: notify.mock.calls.length };
  };
  const click = () => notify.mock.lastCall?.[3]();

  beforeEach(async () => {
    page = new ChatPage();
    vi.spyOn(TestBed.inject(SoundNotificationService), 'play').mockImplementation(play);
    vi.spyOn(TestBed.inject(BrowserWindowService), 'showNotification').mockImplementation(notify);
    vi.spyOn(TestBed.inject(Router), 'navigate').mockImplementation(navigate);
    Object.assign(TestBed.inject(OrgsFacade), { switchOrgs });
    await page.load({ chats: [{ id: 'plan' }, { id: 'thread', type: 'Thread', parentChannelId: 'plan' }] });
    window.dispatchEvent(new Event('focus'));
  });

  it('stays quiet only for whoever is looking at the chat, wherever the window shows it', async () => {
    expect(await push()).toEqual({ sounds: 1, notifications: 1 });
    expect(await push({ isSoundMuted: true })).toEqual({ sounds: 0, notifications: 1 });
    page.store.openConversation({ chatIds: () => ['plan', 'thread'], readingMessageId: () => undefined });
    expect(await push()).toEqual({ sounds: 0, notifications: 0 });
    window.dispatchEvent(new Event('blur'));
    expect(await push()).toEqual({ sounds: 1, notifications: 1 });
  });

  it('leads to the thread, also in another org', async () => {
    await push();
    click();
    expect(navigate).toHaveBeenCalledWith(['/', 'plan', 'threads', 'thread']);
    await push({ principalOrgId: 'other' });
    click();
    expect(switchOrgs).toHaveBeenCalledWith('other', '/plan/threads/thread');
  });
});
