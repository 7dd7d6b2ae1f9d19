import { Service, inject } from '@angular/core';

import { WindowToken } from '../environment/window-token';
import { LocationConfigService } from '../location/location-config.service';
import { LoggerService } from '../logging/logger.service';
import { SOUND_FILES, SoundType } from './sound-type';

/**
 * Opening the audio device can block the page, so the effect of the click is drawn first. Some browsers allow
 * sound only within a second of the click.
 */
const OPEN_DELAY_MS = 700;
/**
 * The device stays open for this time after a sound, since opening it takes a moment and sounds often come in
 * groups.
 */
const REST_DELAY_MS = 10_000;

/**
 * Plays the client's short sounds from memory, one loop at a time. Browsers allow no sound before the
 * person has clicked somewhere or pressed a key; until then every call is silent.
 */
@Service()
export class SoundNotificationService {
  private readonly window = inject(WindowToken);
  private readonly locationConfig = inject(LocationConfigService);
  private readonly logger = inject(LoggerService);

  private context: AudioContext | undefined;
  private mayPlay = false;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private readonly buffers = new Map<string, AudioBuffer>();
  private readonly playing = new Map<AudioBufferSourceNode, SoundType>();
  private readonly disabled = new Set<SoundType>();
  private loop: AudioBufferSourceNode | undefined;
  /** The sound of the current loop, also while its file is still being fetched. */
  private loopSound: SoundType | undefined;
  /** Counts the calls that stop a loop: one that was still being fetched then must not start any more. */
  private loopStops = 0;

  registerAudio(): void {
    const { body } = this.window.document;
    // The device opens only with the first sound then, because it would hold up what is being typed.
    body?.addEventListener('keydown', () => (this.mayPlay = true), { once: true });
    body?.addEventListener(
      'click',
      () => {
        this.mayPlay = true;
        setTimeout(() => this.wake(), OPEN_DELAY_MS);
      },
      { once: true },
    );
  }

  setSoundEnabled(sound: SoundType, isEnabled: boolean): void {
    if (isEnabled) {
      this.disabled.delete(sound);
    } else {
      this.disabled.add(sound);
    }
  }

  /** `onEnded` also runs when `stop` ends the sound, and at once if it can't be heard. */
  play(sound: SoundType, onEnded?: () => void): void {
    let isHeard = false;
    void this.withBuffer(sound, 'play', 'playSound', (context, buffer) => {
      this.start(sound, context, buffer, onEnded);
      isHeard = true;
    }).then(() => isHeard || onEnded?.());
  }

  /** Plays a sound again and again, in place of any other loop. */
  playLoop(sound: SoundType): void {
    const stops = this.loopStops;
    this.loopSound = sound;
    void this.withBuffer(sound, 'playLoop', 'playSoundLoop', (context, buffer) => {
      if (stops !== this.loopStops) {
        return;
      }
      this.endLoop();
      const loop = this.start(sound, context, buffer, () => {
        if (this.loop === loop) {
          this.loop = undefined;
        }
      });
      loop.loop = true;
      this.loop = loop;
    });
  }

  /** Ends all sounds of this type, or simply all. */
  stop(sound?: SoundType): void {
    if (!sound || sound === this.loopSound) {
      this.stopLoop();
    }
    for (const [source, type] of this.playing) {
      if (!sound || type === sound) {
        source.stop();
        this.playing.delete(source);
      }
    }
  }

  stopLoop(): void {
    this.loopStops++;
    this.loopSound = undefined;
    this.endLoop();
  }

  /** Opens the audio device. It is closed again after a while, because even in silence it would use power. */
  private wake(): AudioContext | undefined {
    if (!this.mayPlay) {
      return undefined;
    }
    const context = (this.context ??= new AudioContext());
    if (context.state === 'suspended') {
      void context.resume();
    }
    clearTimeout(this.restTimer);
    this.restTimer = setTimeout(() => this.rest(context), REST_DELAY_MS);
    return context;
  }

  private rest(context: AudioContext): void {
    if (this.playing.size === 0) {
      void context.suspend();
    }
  }

  private endLoop(): void {
    if (this.loop) {
      this.playing.delete(this.loop);
      this.loop.stop();
      this.loop = undefined;
    }
  }

  private start(
    sound: SoundType,
    context: AudioContext,
    buffer: AudioBuffer,
    onEnded?: () => void,
  ): AudioBufferSourceNode {
    const source = context.createBufferSource();
    source.buffer = buffer;
    source.connect(context.destination);
    source.onended = () => {
      this.playing.delete(source);
      this.wake();
      onEnded?.();
    };
    this.playing.set(source, sound);
    source.start();
    return source;
  }

  private async withBuffer(
    sound: SoundType,
    operation: string,
    step: string,
    use: (context: AudioContext, buffer: AudioBuffer) => void,
  ): Promise<void> {
    if (this.disabled.has(sound)) {
      this.logger.debug(`SoundNotificationService.${operation}: sound is disabled:`, sound);
      return;
    }
    const file: string | undefined = SOUND_FILES[sound];
    if (!file) {
      this.logger.warn(`Unrecognized audio type passed to SoundNotificationService.${operation}:`, sound);
      return;
    }
    const context = this.wake();
    if (!context) {
      this.logger.debug(`SoundNotificationService.${step}: AudioContext not initialized`);
      return;
    }
    try {
      const buffer = await this.load(context, `${this.locationConfig.assetsLocation}/${file}`);
      this.wake();
      use(context, buffer);
    } catch (failure) {
      this.logger.warn(`SoundNotificationService.${step}: Failed to play sound:`, failure);
    }
  }

  private async load(context: AudioContext, url: string): Promise<AudioBuffer> {
    const known = this.buffers.get(url);
    if (known) {
      return known;
    }
    const response = await fetch(url);
    const buffer = await context.decodeAudioData(await response.arrayBuffer());
    this.buffers.set(url, buffer);
    return buffer;
  }
}
