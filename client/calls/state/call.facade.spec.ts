/*
 * Drives the call of a window through its facade, with doubles only at the edges: the API, the
 * call port, sounds, notices, the desktop app and the browser window. `start` builds these for one
 * test and hands them out, so a test acts on the facade or on a `SilentCall` as the other side
 * would, lets faked time pass, and then reads what came of it. Sounds, notices and desktop
 * messages share one log, which shows their order as well. Reading that log empties it, so each
 * check covers only what happened since the one before.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Subscription } from 'rxjs';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { WindowToken } from '@client/core/environment/window-token';
import { LocationConfigService } from '@client/core/location/location-config.service';
import { LoggerService } from '@client/core/logging/logger.service';
import { Identity } from '@client/core/session/identity';
import { SoundNotificationService } from '@client/core/sounds/sound-notification.service';
import { CustomEmojisFacade } from '@client/orgs/custom-emoji/custom-emojis.facade';
import { OrgsFacade } from '@client/orgs/org/orgs.facade';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { ChatTypes } from '@common/protocol/chat-enums';

import { CallsApi } from '../api/calls-api';
import { CallBackgroundsFacade } from '../backgrounds/call-backgrounds.facade';
import { CALL_PORT } from '../kit/call-port.token';
import { Call, CallParticipant } from '../port/call-port';
import { MemberCallSettings } from '../settings/member-call-settings.service';
import { CallAudio } from '../sound/call-audio';
import { CallFacade } from './call.facade';
import { SilentCall, participant } from './testing/silent-call';

/**
 * Calls in the direct message are expected to ring out, calls in the channel aren't. The ids
 * return in the ids of the calls: the API double turns `plans` into `call of plans`.
 */
const CHANNEL = { id: 'plans', type: ChatTypes.Public, spaceId: 'space' };
const DM = { id: 'ann-and-ben', type: ChatTypes.Direct };
const BEN = participant('ben');
const PICTURE = 'data:image/png;base64,AAAA';
/**
 * Holds the org of the call but not `lantern`, to which a test switches later. A name that is
 * found after the switch must therefore come from the call's org.
 */
const ORGS = new Map([['northwind', { name: 'Northwind Labs' }]]);
/**
 * One picture is a few characters long, the other is padded to 300,000, so that the two lie on
 * either side of the length up to which a picture is sent along.
 */
const EMOJIS = new Map([
  ['bird', { name: 'bird', imageUrl: PICTURE }],
  ['film', { name: 'film', imageUrl: PICTURE.padEnd(300_000, 'A') }],
]);

/**
 * Sets up a fresh world for one test. The timers are faked before any service exists, so that
 * whatever the services schedule, even while they are being created, waits for `pass`. The facade
 * is injected only after all providers are in place, since the testing module can't be configured
 * any more once something was injected from it.
 */
function start() {
  vi.useFakeTimers();
  const log: string[] = [];
  // Makes a function that logs the same text whatever it is called with. `void` drops the new
  // length that `push` returns.
  const note = (text: string) => () => void log.push(text);
  const calls: SilentCall[] = [];
  const api = {
    startCall: vi.fn(async ({ id }: { id: string }) => `call of ${id}`),
    joinCall: vi.fn(async (_: unknown, { callId }: { callId: string }) => ({ token: 'token', callId })),
    getCall: async () => ({ callType: 'VideoCall' }),
    getCallTokenById: async () => ({ token: 'token', callType: 'VideoCall' }),
    inviteToCall: vi.fn(async () => undefined),
  };
  const switchOrgs = vi.fn();
  const chooseScreen = vi.fn();
  // Each call that is asked for becomes a new `SilentCall`, kept in the order of creation. Tests
  // reach the latest one with `calls.at(-1)`, and the length tells whether a second call was made
  // at all.
  const port = {
    connect: () => ({
      call: (type: Call['type'], id: string) => {
        const call = new SilentCall(id, type);
        calls.push(call);
        return call;
      },
      disconnect: async () => undefined,
    }),
  };
  // Stands for the opened window. `closed` changes when the code closes it, and a test can also
  // set it by hand, as if the person had closed the window. Each `open` returns this same object.
  const popOut = { closed: false, close: vi.fn(() => (popOut.closed = true)) };
  // A real `EventTarget`, so that messages a test dispatches reach the listeners of the code.
  // `open` is typed as `unknown` so that a test can let it return null.
  const page = Object.assign(new EventTarget(), { open: vi.fn((): unknown => popOut) });
  // Signals rather than plain values, because a test changes the current org in the middle of a
  // call, and what is computed from it has to follow.
  const me = { currentUserId: signal('ann'), currentOrgId: signal('northwind') };
  TestBed.configureTestingModule({
    providers: [
      { provide: CallsApi, useValue: api },
      { provide: CALL_PORT, useValue: port },
      { provide: AuthFacade, useValue: me },
      { provide: Identity, useValue: { userId: me.currentUserId } },
      { provide: UsersFacade, useValue: { usersMap: signal(new Map()), loadUsersByIds: () => undefined } },
      { provide: OrgsFacade, useValue: { orgsMap: signal(ORGS), switchOrgs } },
      { provide: LaunchDarklyFacade, useValue: { hasFlag: () => signal(true) } },
      { provide: CustomEmojisFacade, useValue: { customEmojiMap: signal(EMOJIS), packEmojis: signal([]) } },
      { provide: WindowToken, useValue: page },
      { provide: EmojiSearchService, useValue: { getEmojiSkinTone: signal(':skin-tone-3:') } },
      {
        provide: LocationConfigService,
        useValue: {
          baseApiUrl: 'https://halvio.example/',
          callStandaloneBase: 'https://halvio.example/calls',
        },
      },
      { provide: CallBackgroundsFacade, useValue: {} },
      { provide: MemberCallSettings, useValue: {} },
      { provide: CallAudio, useValue: { follow: () => new Subscription() } },
      {
        provide: ElectronServiceBus,
        useValue: {
          callStart: note('awake'),
          callEnd: note('may sleep'),
          selectScreenShareSource: chooseScreen,
        },
      },
      {
        provide: SoundNotificationService,
        useValue: {
          // A single sound is logged by its bare name, a loop with an ellipsis behind it.
          // `OutgoingRingtone…` thus means that the ringing began as a loop, and `no loop` that it
          // was told to stop.
          play: (sound: string) => log.push(sound),
          playLoop: (sound: string) => log.push(`${sound}…`),
          stopLoop: note('no loop'),
          stop: () => undefined,
        },
      },
      { provide: NotificationService, useValue: { showError: (text: string) => log.push(text) } },
      { provide: LoggerService, useValue: { debug: vi.fn(), warn: vi.fn(), error: vi.fn() } },
    ],
  });
  const facade = TestBed.inject(CallFacade);
  /** Everything that was heard, shown and told to the desktop since the last call. */
  const news = () => log.splice(0);
  return {
    api,
    calls,
    facade,
    me,
    news,
    chooseScreen,
    switchOrgs,
    page,
    popOut,
    bus: TestBed.inject(ServiceBus),
    // The async variant also lets promises settle between timers. Without an argument no time
    // passes, but pending promises and timers of zero milliseconds still get their turn.
    pass: (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds),
    /** Starts a call in the channel, and waits until it has really begun. */
    enter: async (...others: readonly CallParticipant[]) => {
      // Has to be awaited first, since the `SilentCall` is only made on the way; before that,
      // `calls.at(-1)` would be missing or an earlier call.
      await facade.startCall(CHANNEL);
      const call = calls.at(-1) as SilentCall;
      call.people.next(others);
      // A second is enough for what belongs to the beginning, such as the sounds of entering. The
      // log is emptied afterwards, so that tests see only what they cause themselves.
      await vi.advanceTimersByTimeAsync(1000);
      news();
      return call;
    },
  };
}

describe('entering a call', () => {
  it('rings out in a direct message until somebody comes', async () => {
    const { facade, calls, news, pass } = start();
    await facade.startCall(DM);
    expect(facade.callChannelId()).toBe(DM.id);
    await pass(200);
    expect(news()).toEqual(['awake', 'OutgoingRingtone…']);
    // The stop of the loop is expected before the sound of entering, so the two don't overlap.
    calls[0]?.come(BEN);
    await pass(200);
    expect(news()).toEqual(['no loop', 'CallParticipantEnter']);
  });

  it('rings out no longer than others hear it', async () => {
    const { facade, news, pass } = start();
    await facade.startCall(DM);
    await pass(44_000);
    // The ringing has to end between 44 and 46 seconds. This check also empties the log, so the
    // next one would fail if anything but the stop were added in the last two seconds.
    expect(news()).not.toContain('no loop');
    await pass(2000);
    expect(news()).toEqual(['no loop']);
  });

  it('stays silent where the other one is already, and in channels', async () => {
    const { facade, calls, news, pass } = start();
    const entering = facade.startCall(DM);
    await entering;
    // The other one appears only after `startCall` has resolved. The ringing must therefore wait a
    // moment for the people of the call instead of beginning at once.
    calls[0]?.people.next([BEN]);
    await pass(200);
    expect(news()).not.toContain('OutgoingRingtone…');
    await facade.startCall(CHANNEL);
    await pass(200);
    expect(news()).not.toContain('OutgoingRingtone…');
  });

  it('begins once for a double click, and refuses another call meanwhile', async () => {
    const { facade, calls } = start();
    // Neither click is awaited, so the second comes while the first is still on its way, and so
    // does the attempt to join the other chat. The same chat is let through, a different one is
    // refused.
    const clicks = [facade.startCall(CHANNEL), facade.startCall(CHANNEL)];
    await expect(facade.joinCall(DM)).rejects.toThrow('Failed to join call');
    await Promise.all(clicks);
    // By now the call is running, so this start finds the person in it already. Three starts in
    // all, yet one call was made.
    await facade.startCall(CHANNEL);
    expect(calls).toHaveLength(1);
    expect(facade.callChannelId()).toBe(CHANNEL.id);
  });

  it('leaves the running call once the next one is open to the person, and stays if it isn’t', async () => {
    const { api, enter, facade, news } = start();
    const first = await enter(BEN);
    // The refusal comes from the API, before the running call is touched. That order is the point:
    // whoever left first and asked afterwards would end up in no call at all.
    api.startCall.mockRejectedValueOnce(new HttpErrorResponse({ status: 403 }));
    await expect(facade.startCall(DM)).rejects.toThrow('Failed to start call');
    expect(first.leave).not.toHaveBeenCalled();
    // A function, so that the facade is read anew at each check.
    const state = () => [facade.call()?.id, facade.callChannelId(), facade.isJoiningCall()];
    expect(state()).toEqual(['call of plans', CHANNEL.id, false]);
    expect(facade.isCallInitialized()).toBe(true);

    await facade.startCall(DM);
    expect(first.leave).toHaveBeenCalledOnce();
    expect(state()).toEqual(['call of ann-and-ben', DM.id, false]);
    // The log has no `awake` of the first call, since `enter` emptied it. The old call must report
    // its end before the new one reports its start; the other way round, the computer might sleep
    // during the new call.
    expect(news().filter((event) => /awake|sleep/.test(event))).toEqual(['may sleep', 'awake']);
  });

  it('goes on into the next call when the running one is lost meanwhile', async () => {
    const { api, enter, facade } = start();
    const first = await enter(BEN);
    // Holds the API's answer back, so that the running call is lost exactly while the next one is
    // awaited. Cleaning up after the lost call must not take the new entry with it.
    const answer = Promise.withResolvers<string>();
    api.startCall.mockReturnValueOnce(answer.promise);
    const entering = facade.startCall(DM);
    first.connection.next('lost');
    answer.resolve('next');
    await entering;
    expect(facade.call()?.id).toBe('next');
  });

  it('tells when joining fails after the call was there, and rings no more', async () => {
    const { facade, calls, news, pass } = start();
    await facade.startCall(DM);
    // The connection breaks although `startCall` has resolved, before any time has passed. This
    // still counts as a failure to join, so the person gets a notice, and the ringing that was due
    // never begins.
    calls[0]?.connection.next('lost');
    await pass(1000);
    expect(facade.call()).toBeUndefined();
    const heard = news();
    expect(heard).toContain("We couldn't join the call. Please try again.");
    expect(heard).not.toContain('OutgoingRingtone…');
  });
});

describe('leaving a call', () => {
  it('does the rest although the service can’t be told, and a new call works', async () => {
    const { enter, facade, news } = start();
    const call = await enter(BEN);
    call.leave.mockRejectedValueOnce(new Error('offline'));
    // The error still reaches the caller, but only after the sleep lock, the ringing and the state
    // have been dealt with. The start of another call then shows that nothing of the old one is in
    // the way.
    await expect(facade.leaveCall()).rejects.toThrow('offline');
    expect(news()).toEqual(['may sleep', 'no loop', 'CallEnd']);
    expect(facade.call()).toBeUndefined();
    await enter(BEN);
    expect(facade.call()).toBeDefined();
  });

  it('comes with the log-out, even while the call is being joined, but not with a switch of orgs', async () => {
    const { api, bus, calls, enter, facade, pass } = start();
    const call = await enter(BEN);
    // Stands for the switch of orgs, which empties other data but must leave the call alone. Only
    // the log-out below ends it.
    bus.publish('ResetData');
    expect(facade.call()).toBe(call);
    bus.publish('Logout');
    await pass();
    expect(call.leave).toHaveBeenCalledOnce();

    // With the token held back, the log-out falls between the request and its answer, when there
    // is no call yet to leave. The entry has to notice this once the token comes: the call is
    // rejected instead of joined.
    const token = Promise.withResolvers<{ token: string; callId: string }>();
    api.joinCall.mockReturnValueOnce(token.promise);
    const joining = facade.joinCall(CHANNEL);
    await pass();
    bus.publish('Logout');
    token.resolve({ token: 'token', callId: 'call' });
    await joining;
    await pass(1000);
    expect(facade.call()).toBeUndefined();
    expect(calls.at(-1)?.join).not.toHaveBeenCalled();
    expect(calls.at(-1)?.reject).toHaveBeenCalledOnce();
  });

  it('asks whoever is alone after three minutes, and leaves after three more', async () => {
    const { enter, facade, news, pass } = start();
    // The second participant is the person's own other window. It must not count as company,
    // otherwise the warning would never come after `ben` has gone.
    const call = await enter(BEN, participant('ann', { sessionId: 'ann-2', isLocalParticipant: false }));
    await pass(200_000);
    expect(facade.showAloneWarning()).toBe(false);
    call.go('ben');
    // Three minutes are 180,000 ms; the half second more lets the warning appear while its
    // countdown still reads 180. Another 60 seconds bring it to 120.
    await pass(180_500);
    expect([facade.showAloneWarning(), facade.aloneWarningSecondsRemaining()]).toEqual([true, 180]);
    expect(news()).toEqual(['CallParticipantLeave', 'AloneInCall']);
    await pass(60_000);
    expect(facade.aloneWarningSecondsRemaining()).toBe(120);
    // Company takes the warning away at once, without any time passing. When `ben` goes again, the
    // three minutes begin anew, not from the 120 seconds that were left.
    call.come(BEN);
    expect(facade.showAloneWarning()).toBe(false);
    call.go('ben');
    await pass(180_500);
    facade.stayInCall();
    expect(facade.showAloneWarning()).toBe(false);
    // Staying restarts the whole wait: 180 s until the warning and 180 s of countdown make 360 s.
    // After 359.5 s half a second is left, shown as 1, and the next second goes past the end.
    await pass(359_500);
    expect(facade.aloneWarningSecondsRemaining()).toBe(1);
    await pass(1000);
    expect(facade.call()).toBeUndefined();
    expect(call.leave).toHaveBeenCalledOnce();
  });
});

describe('in a call', () => {
  it('plays each change of the microphone once, whoever made it', async () => {
    const { enter, facade, news, pass } = start();
    const call = await enter(BEN);
    // The toggle plays its sound itself and notes the state it expects. When the status then
    // changes, `CallToggles` recognises it as the person's own doing and adds no second sound.
    await facade.toggleMicrophone();
    await pass(1000);
    expect([facade.isMicrophoneMuted(), news()]).toEqual([true, ['Mute']]);
    await facade.toggleMicrophone();
    await pass(1000);
    expect([facade.isMicrophoneMuted(), news()]).toEqual([false, ['Unmute']]);
    // Goes around the facade, as when somebody else mutes the person. No state is expected, so the
    // change itself makes the sound. That happens behind a `delay(0)`, hence the `pass` before the
    // check.
    await call.microphone.disable();
    await pass();
    expect([facade.isMicrophoneMuted(), news()]).toEqual([true, ['Mute']]);
    await facade.toggleMicrophone();
    await pass(1000);
    // The stream is gone by the time the delayed mute looks at it. That is the difference to the
    // mute above: a missing stream means a lost microphone, so the notice comes along with the
    // sound.
    call.microphone.mediaStream$.next(undefined);
    await call.microphone.disable();
    await pass(1000);
    expect(news()).toEqual(['Unmute', 'Mute', 'Your microphone is gone, so nobody can hear you.']);
  });

  it('tells of people, however many windows they have', async () => {
    const { enter, news, pass } = start();
    const call = await enter(BEN);
    // Same user, other session. The second window comes before the first one goes, so the user is
    // there throughout and neither an arrival nor a departure may be heard.
    const second = participant('ben', { sessionId: 'second window' });
    call.come(second);
    call.leaveWindow(BEN);
    await pass(1000);
    expect(news()).toEqual([]);
    call.leaveWindow(second);
    await pass(1000);
    expect(news()).toEqual(['CallParticipantLeave']);
  });

  it('passes on reactions that come together one after the other', async () => {
    const { bus, enter, news, pass } = start();
    const call = await enter(BEN, participant('cem'));
    const shown: string[] = [];
    bus.on('ReceiveReaction').subscribe(({ userId }) => shown.push(userId));
    bus.on('ReceiveRaiseHand').subscribe(({ userId }) => shown.push(`${userId} raises a hand`));
    // Both reactions arrive in a single update of the people. The subscriptions above have to
    // exist by then, since the bus is only listened to from there on.
    call.people.next([
      participant('ben', {
        reaction: { type: 'emoji', emoji_code: ':wave:', custom: { reaction_id: 'b' } },
      }),
      participant('cem', {
        reaction: { type: 'raise-hand', emoji_code: ':raised_hand:', custom: { reaction_id: 'c' } },
      }),
    ]);
    // The first is passed on straight away, the second 80 ms later: at 79 ms only `ben` shows, one
    // millisecond on also `cem`.
    await pass(79);
    expect(shown).toEqual(['ben']);
    await pass(1);
    expect(shown).toEqual(['ben', 'cem raises a hand']);
    expect(news()).toEqual(['RaiseHand']);

    // A tile that opens later must not show them.
    await pass(3000);
    // The emoji is cleared within about three seconds, while the raised hand is still up; that one
    // goes within the twelve that follow. Both are cleared by session, not by user.
    expect(call.resetReaction.mock.calls).toEqual([['ben-session']]);
    await pass(12_000);
    expect(call.resetReaction.mock.calls).toEqual([['ben-session'], ['cem-session']]);
  });

  it('sends the picture of an own emoji along, unless that is too long for the line', async () => {
    const { enter, facade, news } = start();
    const call = await enter(BEN);
    // One code for each case: a picture that is short enough, one that is too long, and an emoji
    // that isn't among the org's own and so has no picture.
    for (const code of [':bird:', ':film:', ':tada:']) {
      await facade.sendReaction(code);
    }
    const pictures = call.sendReaction.mock.calls.map(([{ custom }]) => custom?.image_url);
    expect(pictures).toEqual([PICTURE, undefined, undefined]);
    // Sounds of one kind that come at once are heard as one.
    expect(news()).toEqual(['CallReaction']);
  });

  it('lowers a hand by itself, or with the second click', async () => {
    const { enter, facade, pass } = start();
    const call = await enter(BEN);
    // Takes the calls out of the mock while reading them, so each use returns only what was sent
    // since the last one.
    const sent = () =>
      call.sendReaction.mock.calls.splice(0).map(([{ type, emoji_code }]) => [type, emoji_code]);
    await facade.raiseHand();
    expect(sent()).toEqual([['raise-hand', ':raised_hand::skin-tone-3:']]);
    // After 15 seconds the hand goes down without a click. The message for it carries no emoji
    // code.
    await pass(15_000);
    expect([facade.isHandRaised(), sent()]).toEqual([false, [['lower-hand', undefined]]]);
    await facade.raiseHand();
    await facade.raiseHand();
    // Longer than the 15 seconds after which a hand goes down by itself. A second `lower-hand`
    // here would mean that the click had left the timer running.
    await pass(20_000);
    expect(sent().map(([type]) => type)).toEqual(['raise-hand', 'lower-hand']);
  });

  it('says why people couldn’t be rung', async () => {
    const { api, enter, facade, news } = start();
    const call = await enter(BEN);
    // Nobody chosen means no request at all, rather than an empty one.
    await facade.inviteToCall([]);
    expect(api.inviteToCall).not.toHaveBeenCalled();
    api.inviteToCall.mockRejectedValueOnce(new HttpErrorResponse({ status: 410 }));
    await facade.inviteToCall(['cem']);
    expect(api.inviteToCall).toHaveBeenCalledWith(call.id, ['cem']);
    expect(news()).toEqual(['This call has ended.']);
  });

  it('fails to decline a call only while there is one', async () => {
    const { api, facade } = start();
    // The failure is set on `joinCall`, as declining asks for the call's token first. With 410 the
    // call is over and nothing is left to decline, so that counts as done; a 503 says nothing of
    // the kind and reaches the caller.
    const decline = (status: number) => {
      api.joinCall.mockRejectedValueOnce(new HttpErrorResponse({ status }));
      return facade.declineCall('call', 'chat');
    };
    await expect(decline(410)).resolves.toBeUndefined();
    await expect(decline(503)).rejects.toMatchObject({ status: 503 });
  });

  it('offers to invite people, who all come from the org of the call', async () => {
    const { enter, facade, me, pass, switchOrgs } = start();
    expect(facade.canInvite()).toBe(false);
    await enter(BEN);
    expect([facade.canInvite(), facade.inviteOrgMismatch()]).toEqual([true, undefined]);
    // The call goes on while the person looks at another org. Inviting then needs the way back,
    // which leads to the org and the chat of the call.
    me.currentOrgId.set('lantern');
    expect(facade.inviteOrgMismatch()).toEqual({ orgName: 'Northwind Labs' });
    facade.switchToCallOrg();
    expect(switchOrgs).toHaveBeenCalledWith('northwind', `/${CHANNEL.id}`);

    // Guests of a call invite nobody.
    await facade.joinInvitedCall('call of others');
    await pass();
    expect(facade.canInvite()).toBe(false);
  });
});

it('answers the desktop app which screen to share, also when the call ends before the choice', async () => {
  const { bus, chooseScreen, enter, facade } = start();
  await enter(BEN);
  const sources = [{ id: 'screen:0:0', name: 'Screen', type: 'Screen', thumbnailDataUrl: '' }] as const;
  bus.publish('ReceiveScreenShareSources', sources);
  expect(facade.screenShareSources()).toBe(sources);
  facade.selectScreenShareSource('screen:0:0');
  expect(chooseScreen.mock.calls).toEqual([['screen:0:0']]);
  expect(facade.screenShareSources()).toBeUndefined();

  // No choice is made this time. The desktop app still waits, so leaving answers it with
  // `undefined`.
  bus.publish('ReceiveScreenShareSources', sources);
  await facade.leaveCall();
  expect(chooseScreen).toHaveBeenLastCalledWith(undefined);
  expect(facade.screenShareSources()).toBeUndefined();
});

describe('a window for the call', () => {
  it('opens when the org is switched, and goes with the call', async () => {
    const { bus, enter, facade, page, popOut } = start();
    bus.publish('OrgSwitchInitiated');
    // Without a call, a switch of orgs has nothing to move into a window.
    expect(page.open).not.toHaveBeenCalled();
    const { id } = await enter(BEN);
    bus.publish('OrgSwitchInitiated');
    // A second switch finds the window open already and must not open another.
    bus.publish('OrgSwitchInitiated');
    // The id has spaces, so `call of plans` becomes `call%20of%20plans` in the address, while the
    // name of the window takes it as it is.
    const address = `https://halvio.example/calls/${encodeURIComponent(id)}`;
    expect(page.open.mock.calls).toEqual([[address, `halvio-call-${id}`, 'width=800,height=600']]);
    expect(facade.isPoppedOut()).toBe(true);
    await facade.leaveCall();
    expect([popOut.closed, facade.isPoppedOut()]).toEqual([true, false]);
  });

  it('leaves the call where it is when the browser refuses it', async () => {
    const { enter, facade, news, page } = start();
    await enter(BEN);
    // Browsers return null from `open` when they block the window. The call then stays docked and
    // the person gets one notice, whose words aren't checked here.
    page.open.mockReturnValueOnce(null);
    facade.popOut();
    expect(facade.isPoppedOut()).toBe(false);
    expect(news()).toHaveLength(1);
  });

  it('gives the call back when it says goodbye, or is closed before it could', async () => {
    const { enter, facade, page, pass, popOut } = start();
    await enter(BEN);
    const goodbye = (source: unknown) =>
      page.dispatchEvent(Object.assign(new Event('message'), { source, data: { type: 'popout-closed' } }));
    facade.popOut();
    // The message is right but comes from another window, so it must be ignored. Even a second
    // later the call is still popped out.
    goodbye(window);
    await pass(1000);
    expect(facade.isPoppedOut()).toBe(true);
    goodbye(popOut);
    expect(facade.isPoppedOut()).toBe(false);

    facade.popOut();
    await pass(100);
    // Closed without a goodbye. The flag changes without any event, so the code has to look at it
    // by itself, and must have done so within 500 ms.
    popOut.closed = true;
    await pass(500);
    expect(facade.isPoppedOut()).toBe(false);
  });
});
