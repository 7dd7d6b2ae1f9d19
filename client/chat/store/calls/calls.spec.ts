import { Component, input, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { Features } from '@client/core/features/features';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { AlertBaseDirective } from '@client/ui-kit/alerts/alert-base.directive';
import { CallSessionParticipant, CallSocketMessage } from '@common/protocol/call-records';

import { ChatPage, member } from '../../testing/chat-page';
import { WindowCalls } from './chat-calls';

@Component({ template: '{{ isInvite() ? "invite " + callId() : channelId() }}{{ crossOrgId() }}' })
class RingerComponent extends AlertBaseDirective {
  readonly channelId = input<string>();
  readonly callId = input('');
  readonly crossOrgId = input<string>();
  readonly isInvite = input<boolean>();
  readonly invitedByUserId = input<string>();
}

describe('calls in the chat store', () => {
  let page: ChatPage;
  const callChannelId = signal<string | undefined>(undefined);
  const isThere = signal(false);
  const stopOutgoingRingtone = vi.fn();
  const stopSound = vi.fn();

  const call = { callId: 'call', channelId: 'd' };
  const ringing = { ...call, type: 'HalvioCallRinging', orgId: 'org', callerUserId: 'ben' } as const;
  const rings = async () => {
    await new Promise((resolve) => setTimeout(resolve));
    TestBed.tick();
    return [...document.querySelectorAll('ng-component')].map(({ textContent }) => textContent);
  };
  const session = (
    count: number,
    statuses: Record<string, CallSessionParticipant['participantStatus']> = {},
  ) =>
    ({
      ...call,
      type: 'HalvioCallSessionUpdated',
      callSessionId: 'talk',
      currentParticipantCount: count,
      participants: Object.entries(statuses).map(([userId, participantStatus]) => ({
        userId,
        participantStatus,
      })),
    }) as const;
  const counted = () => page.store.callSessionMap().get('talk')?.currentParticipantCount;

  beforeEach(async () => {
    page = new ChatPage();
    callChannelId.set(undefined);
    isThere.set(false);
    [stopOutgoingRingtone, stopSound].forEach((mock) => mock.mockClear());
    vi.spyOn(TestBed.inject(SoundNotificationService), 'stop').mockImplementation(stopSound);
    const loadRinger = () => Promise.resolve(RingerComponent);
    const calls = { callChannelId, isThere, stopOutgoingRingtone, loadRinger };
    TestBed.inject(Features).use([
      { calls: [{ order: 10, ofWindow: () => calls as unknown as WindowCalls }] },
    ]);
    await page.load({
      chats: [{ id: 'd', type: 'Direct', name: 'direct', memberships: [member('me'), member('ben')] }],
    });
  });

  it.each<[string, Partial<CallSocketMessage>, string[]]>([
    ['a call in a chat', {}, ['d']],
    ['an own call', { callerUserId: 'me' }, []],
    ['a chat that is not loaded', { channelId: 'x' }, []],
    ['a chat of another org', { channelId: 'x', orgId: 'other' }, ['xother']],
    ['an invitation', { isInvite: true, invitedByUserId: 'ben' }, ['invite call']],
    ['an invitation of another org', { isInvite: true, orgId: 'other' }, ['invite callother']],
  ])('rings once for %s', async (_, fields, shown) => {
    const event = { ...ringing, ...fields } as CallSocketMessage;
    page.hear(event);
    page.hear(event);
    expect(await rings()).toEqual(shown);
    page.hear({ type: 'HalvioCallStoppedRinging', callId: 'call', channelId: event.channelId });
    expect(await rings()).toEqual([]);
  });

  it('rings at once in a conversation that was hidden, and shows when that is there', async () => {
    const loop = vi.spyOn(TestBed.inject(SoundNotificationService), 'playLoop');
    const ring = async (channelId: string) => {
      page.hear({ ...ringing, channelId });
      page.store.playRingtone();
      expect(await rings()).toEqual([]);
    };
    await ring('x');
    expect(loop).toHaveBeenCalledOnce();
    page.answer('/user/internalchats/x', { id: 'x', type: 'Direct', memberships: [member('ben')] });
    expect(await rings()).toEqual(['x']);
    page.hear({ type: 'HalvioCallStoppedRinging', callId: 'call', channelId: 'x' });

    await ring('y');
    page.hear({ type: 'HalvioCallStoppedRinging', callId: 'call', channelId: 'y' });
    page.answer('/user/internalchats/y', { id: 'y', type: 'Direct', memberships: [member('ben')] });
    expect(await rings()).toEqual([]);
  });

  it('sounds until somebody answers, but only once during a call', () => {
    const sounds = TestBed.inject(SoundNotificationService);
    const [once, loop] = [vi.spyOn(sounds, 'play'), vi.spyOn(sounds, 'playLoop')];
    page.hear(ringing);
    page.store.playRingtone();
    expect([once.mock.calls, loop.mock.calls]).toEqual([[], [['CallRinging1']]]);
    isThere.set(true);
    page.store.playRingtone();
    expect([once.mock.calls, loop.mock.calls]).toEqual([[['CallRinging1']], [['CallRinging1']]]);
  });

  it('stops ringing only for the own answer, and then ends only the tone of incoming calls', async () => {
    page.hear(ringing);
    page.hear({ ...ringing, callId: 'other', isInvite: true });
    page.hear({ ...call, type: 'HalvioCallAnswered', userId: 'ben' });
    expect(await rings()).toEqual(['d', 'invite other']);
    page.hear({ ...call, type: 'HalvioCallRejected', userId: 'me' });
    expect([await rings(), stopSound.mock.calls]).toEqual([['invite other'], []]);
    page.hear({ type: 'HalvioCallEnded', callId: 'other' });
    page.hear({ type: 'HalvioCallEnded', callId: 'other' });
    expect([await rings(), stopSound.mock.calls]).toEqual([[], [['CallRinging1']]]);
  });

  it('ends the ringing by itself when the connection is lost meanwhile', async () => {
    vi.useFakeTimers();
    page.hear(ringing);
    const shown = async (milliseconds: number) => {
      await vi.advanceTimersByTimeAsync(milliseconds);
      TestBed.tick();
      return document.querySelectorAll('ng-component').length;
    };
    expect([await shown(50_000), await shown(10_000)]).toEqual([1, 0]);
    expect(stopSound).toHaveBeenCalledWith('CallRinging1');
    vi.useRealTimers();
  });

  it('ends the ringing of a call that has ended during a gap in the connection', async () => {
    page.hear({ ...call, type: 'HalvioCallStarted', callSessionId: 'talk' });
    page.hear(ringing);
    page.hear({ ...ringing, callId: 'other', isInvite: true });
    expect(await rings()).toEqual(['d', 'invite other']);
    page.comeBackOnline();
    ['/muted', '/readinformations', '/spaces', '/sections'].forEach((list) => page.answer(list, []));
    const latestHalvioCall = { id: 'call', latestCallSessionId: 'talk', status: 'Ended' };
    page.answer('/user/internalchats', [{ id: 'd', type: 'Direct', latestHalvioCall }]);
    expect(await rings()).toEqual(['invite other']);
  });

  it('follows who is in the running call, also while the session is still being read', async () => {
    page.hear({ ...call, type: 'HalvioCallStarted', callSessionId: 'talk' });
    TestBed.tick();
    page.hear(session(2));
    page.answer('/internalchats/d/calls/call/sessions/talk', { id: 'talk', currentParticipantCount: 1 });
    expect(counted()).toBe(2);
    await rings();
    page.answer('/internalchats/d/calls/call/sessions/talk', { id: 'talk', currentParticipantCount: 2 });
    page.hear(session(0));
    page.hear({ ...session(5), callSessionId: 'earlier' });
    expect(counted()).toBe(0);
    page.hear(session(1));
    expect(await rings()).toEqual(['d']);
    page.hear(session(2, { me: 'Active', ben: 'Active' }));
    expect(await rings()).toEqual([]);
    page.hear({ ...call, type: 'HalvioCallEnded' });
    expect(page.store.channelMap().get('d')?.latestHalvioCall?.status).toBe('Ended');
  });

  it('ends the tone of the caller once nobody is left who could answer', () => {
    callChannelId.set('d');
    page.hear({ ...call, type: 'HalvioCallStarted', callSessionId: 'talk' });
    page.hear(session(1, { me: 'Active', ben: 'Ringing', cy: 'Missed' }));
    expect(stopOutgoingRingtone).not.toHaveBeenCalled();
    page.hear(session(1, { me: 'Active', ben: 'Rejected', cy: 'Missed' }));
    expect(stopOutgoingRingtone).toHaveBeenCalledOnce();
  });
});
