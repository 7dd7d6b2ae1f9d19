import { TestBed } from '@angular/core/testing';

import { WindowToken } from '../environment/window-token';
import { LocationConfigService } from '../location/location-config.service';
import { LoggerService } from '../logging/logger.service';
import { SoundNotificationService } from './sound-notification.service';

class FakeSource {
  static playing: FakeSource[] = [];
  buffer: unknown;
  loop = false;
  onended?: () => void;
  connect = () => undefined;
  start = () => FakeSource.playing.push(this);
  stop = () => {
    FakeSource.playing = FakeSource.playing.filter((source) => source !== this);
    this.onended?.();
  };
}

class FakeAudioContext {
  static state = 'none';
  constructor() {
    void this.resume();
  }
  get state() {
    return FakeAudioContext.state;
  }
  resume = async () => void (FakeAudioContext.state = 'running');
  suspend = async () => void (FakeAudioContext.state = 'suspended');
  createBufferSource = () => new FakeSource();
  decodeAudioData = (file: string) => Promise.resolve(file);
}

describe('SoundNotificationService', () => {
  const fetchFile = vi.fn((url: string) => Promise.resolve({ arrayBuffer: () => Promise.resolve(url) }));
  let sounds: SoundNotificationService;

  const playing = () =>
    FakeSource.playing.map(
      ({ buffer, loop }) => `${String(buffer).split('/').at(-1)}${loop ? ' (loop)' : ''}`,
    );
  const loaded = () => new Promise((resolve) => setTimeout(resolve));

  beforeEach(() => {
    FakeSource.playing = [];
    fetchFile.mockClear();
    vi.stubGlobal('AudioContext', FakeAudioContext);
    vi.stubGlobal('fetch', fetchFile);
    const log = () => undefined;
    TestBed.configureTestingModule({
      providers: [
        { provide: WindowToken, useValue: window },
        { provide: LocationConfigService, useValue: { assetsLocation: '/assets' } },
        { provide: LoggerService, useValue: { debug: log, warn: log } },
      ],
    });
    sounds = TestBed.inject(SoundNotificationService);
    sounds.registerAudio();
  });

  afterEach(() => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  });

  it.each([
    ['click', new MouseEvent('click')],
    ['key', new KeyboardEvent('keydown')],
  ])('is silent until the first %s and for sounds that are switched off', async (_, event) => {
    sounds.play('Mute');
    document.body.dispatchEvent(event);
    sounds.setSoundEnabled('Unmute', false);
    sounds.play('Unmute');
    await loaded();
    expect(playing()).toEqual([]);
    sounds.play('Mute');
    await loaded();
    expect(playing()).toEqual(['mute.wav']);
  });

  it('keeps one loop, fetches a file once and reports the end of a sound', async () => {
    document.body.click();
    const onEnded = vi.fn();
    sounds.play('CallVisitorKnock', onEnded);
    await loaded();
    sounds.playLoop('RaiseHand');
    sounds.playLoop('CallRinging1');
    await loaded();
    expect(playing()).toEqual(['raise-hand.wav', 'call-ringing.wav (loop)']);
    expect(fetchFile).toHaveBeenCalledTimes(2);

    sounds.stopLoop();
    expect(playing()).toEqual(['raise-hand.wav']);
    sounds.stop();
    expect(playing()).toEqual([]);
    expect(onEnded).toHaveBeenCalledOnce();
  });

  it('keeps the device awake only while something sounds, and shortly after', async () => {
    vi.useFakeTimers();
    document.body.click();
    sounds.playLoop('CallRinging1');
    await vi.advanceTimersByTimeAsync(60_000);
    expect(FakeAudioContext.state).toBe('running');
    sounds.stopLoop();
    await vi.advanceTimersByTimeAsync(60_000);
    expect(FakeAudioContext.state).toBe('suspended');
    sounds.play('Mute');
    await vi.advanceTimersByTimeAsync(1);
    expect([FakeAudioContext.state, playing()]).toEqual(['running', ['mute.wav']]);
  });

  it('doesn’t start to ring after the ringing was stopped', async () => {
    document.body.click();
    sounds.playLoop('CallRinging1');
    sounds.stop();
    await loaded();
    expect(playing()).toEqual([]);
  });

  it('ends only the sounds of one type, even a loop that is still being fetched', async () => {
    document.body.click();
    sounds.playLoop('CallRinging1');
    sounds.stop('CallRinging1');
    sounds.playLoop('OutgoingRingtone');
    sounds.play('CallRinging1');
    await loaded();
    sounds.stop('CallRinging1');
    expect(playing()).toEqual(['outgoing-ringtone.wav (loop)']);
  });
});
