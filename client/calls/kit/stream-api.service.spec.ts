import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, of } from 'rxjs';

import { LoggerService } from '@client/core/logging/logger.service';
import { Identity } from '@client/core/session/identity';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { ChatTypes } from '@common/protocol/chat-enums';

import { CallsApi } from '../api/calls-api';
import { CALL_PORT } from './call-port.token';
import { StreamApiService } from './stream-api.service';

const DM = { id: 'd', type: ChatTypes.Direct };

describe('StreamApiService', () => {
  const log: string[] = [];
  const toasts: string[] = [];
  const note =
    (text: string, error?: Error) =>
    async (...values: unknown[]) => {
      log.push([text, ...values].join(' '));
      if (error) {
        throw error;
      }
    };
  let stream: StreamApiService;

  function start({
    callType = 'VideoCall',
    people = 1,
    failures = {} as Partial<Record<'join' | 'microphone' | 'screen' | 'leave' | 'reject', Error>>,
  } = {}) {
    const input = (name: string) => ({
      setDefaultConstraints: () => undefined,
      selectedDevice$: of(''),
      select: note(`choose ${name}`),
      enable: note(`${name} on`, name === 'microphone' ? failures.microphone : undefined),
      toggle: note(`toggle ${name}`),
    });
    const call = (type: string) => ({
      type,
      camera: input('camera'),
      microphone: input('microphone'),
      speaker: input('speaker'),
      screenShare: {
        status$: of('disabled'),
        setDefaultConstraints: () => undefined,
        setAudioEnabled: () => undefined,
        enable: note('screen on', failures.screen),
      },
      state: { participants$: new BehaviorSubject(Array(people)) },
      join: note('join', failures.join),
      leave: note('leave', failures.leave),
      reject: note('reject', failures.reject),
    });
    TestBed.configureTestingModule({
      providers: [
        {
          provide: CALL_PORT,
          useValue: {
            connect: ({ token }: { token: string }) => ({ call, disconnect: note(`disconnect ${token}`) }),
          },
        },
        {
          provide: CallsApi,
          useValue: {
            joinCall: async (_: unknown, { callId = 'running' }) => ({ token: `for ${callId}`, callId }),
            getCall: async () => ({ callType }),
          },
        },
        { provide: Identity, useValue: { userId: signal('ann') } },
        { provide: NotificationService, useValue: { showError: (text: string) => toasts.push(text) } },
        { provide: LoggerService, useValue: { error: () => undefined, warn: () => undefined } },
      ],
    });
    stream = TestBed.inject(StreamApiService);
  }

  const settle = () => new Promise((resolve) => setTimeout(resolve, 5));
  const happened = () => log.splice(0);

  beforeEach(() => {
    happened();
    toasts.length = 0;
  });

  it.each([
    ['unmuted with five people', {}, { people: 5 }, ['join', 'microphone on']],
    ['muted with six', {}, { people: 6 }, ['join']],
    [
      'with the chosen devices, but not with those left to the browser',
      { cameraDeviceId: 'front', microphoneDeviceId: 'default', speakerDeviceId: 'headset' },
      {},
      ['join', 'choose camera front', 'choose speaker headset', 'microphone on'],
    ],
    [
      'without a camera in an audio call',
      { cameraDeviceId: 'front' },
      { callType: 'AudioCall' },
      ['join', 'microphone on'],
    ],
  ])('joins %s', async (_, devices, options, expected) => {
    start(options);
    await stream.joinCall(DM, { devices });
    expect(stream.isCallInitialized()).toBe(false);
    await settle();
    expect(happened()).toEqual(expected);
    expect(stream.isCallInitialized()).toBe(true);
  });

  it('joins without a microphone that is refused, and tells what to allow', async () => {
    start({ failures: { microphone: new DOMException('', 'NotAllowedError') } });
    await stream.joinCall(DM);
    await settle();
    expect(stream.isCallInitialized()).toBe(true);
    expect(toasts).toEqual([expect.stringContaining('Allow the microphone')]);
  });

  it.each([
    ['nothing when nothing was chosen', new DOMException('', 'NotAllowedError'), []],
    ['that there is no screen', new DOMException('', 'NotFoundError'), ["can't share a screen"]],
    ['that the browser has no such thing', new TypeError('not a function'), ["can't share a screen"]],
    ['where to click', new DOMException('', 'InvalidStateError'), ['Dock the call']],
  ])('tells whoever shares a screen %s', async (_, screen, told) => {
    start({ failures: { screen } });
    await stream.joinCall(DM);
    await settle();
    await expect(stream.toggleScreenShare()).rejects.toBe(screen);
    expect(toasts).toEqual(told.map((text) => expect.stringContaining(text)));
  });

  it('leaves during the join without opening any device', async () => {
    start();
    await stream.joinCall(DM);
    await stream.leaveCall();
    await settle();
    expect(happened()).toEqual(['leave', 'disconnect for running']);
    expect(stream.isCallInitialized()).toBe(false);
  });

  it('disconnects also when leaving fails, and can join again', async () => {
    start({ failures: { leave: new Error('no line') } });
    await stream.joinCall(DM);
    await settle();
    happened();
    await expect(stream.leaveCall()).rejects.toThrow('no line');
    expect(happened()).toEqual(['leave', 'disconnect for running']);
    await expect(stream.joinCall(DM)).resolves.toBeDefined();
  });

  it('declines a call without touching the one that runs', async () => {
    start({ failures: { reject: new Error('gone') } });
    await stream.joinCall(DM);
    await settle();
    happened();
    await expect(stream.declineCall('other', 'd')).rejects.toThrow('gone');
    expect(happened()).toEqual(['reject', 'disconnect for other']);
    await stream.toggleMicrophone();
    expect(happened()).toEqual(['toggle microphone']);
  });
});
