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
  const push = async (fields: Partial<PushNotification> = {}, whileWaiting?: () => void) => {
    [play, notify].forEach((mock) => mock.mockClear());
    const pushes = TestBed.runInInjectionContext(() => new PushedNotifications());
    const handled = pushes.handle({ ...message, ...fields });
    whileWaiting?.();
    await vi.advanceTimersByTimeAsync(1000);
    await handled;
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
    vi.useFakeTimers();
  });
  afterEach(() => void vi.useRealTimers());

  it('stays quiet only for whoever has the chat before their eyes, in this window or another', async () => {
    expect(await push()).toEqual({ sounds: 1, notifications: 1 });
    expect(await push({ isSoundMuted: true })).toEqual({ sounds: 0, notifications: 1 });
    let seen: string | undefined = 'thread';
    page.store.openConversation({
      chatIds: () => ['plan', 'thread'],
      seenChatId: () => seen,
      readingMessageId: () => undefined,
    });
    expect(await push()).toEqual({ sounds: 0, notifications: 0 });
    seen = undefined;
    expect(await push()).toEqual({ sounds: 1, notifications: 1 });

    const read = (unreadMessageCount: number) => () =>
      page.hear({
        type: 'InternalChatReadInformationUpdated',
        orgId: 'org',
        internalChatId: 'thread',
        lastReadDateTime: '',
        unreadMessageCount,
        unreadMentionCount: 0,
      });
    expect(await push({}, read(1))).toEqual({ sounds: 1, notifications: 1 });
    expect(await push({}, read(0))).toEqual({ sounds: 0, notifications: 0 });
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
