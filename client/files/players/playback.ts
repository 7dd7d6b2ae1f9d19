import { ElementRef, Signal, computed, effect, inject, signal, untracked } from '@angular/core';

import { LoggerService } from '@client/core/logging/logger.service';

import { secToTimespan } from './sec-to-timespan';

const ERROR_KINDS = ['', 'ABORTED', 'NETWORK', 'DECODE', 'SRC_NOT_SUPPORTED'];

/** What the controls of a player need of its media element. Create it in a field: it uses `inject`. */
export class Playback {
  private readonly logger = inject(LoggerService);

  /** Whether the file was requested at the press of play and isn't there yet. */
  readonly isLoading = signal(false);
  readonly isPlaying = signal(false);
  /** The position in seconds, like the duration. */
  readonly currentTime = signal(0);
  readonly hasError = signal(false);

  private readonly measured = signal(0);
  readonly duration = computed(() => this.told() || this.measured());
  /** A text such as "00:12 / 01:15". */
  readonly progress = computed(() => {
    const maxValue = this.duration();
    return [this.currentTime(), maxValue].map((value) => secToTimespan({ value, maxValue })).join(' / ');
  });

  /** `told` is the duration that the service gives; 0 when it doesn't know it. */
  constructor(
    private readonly media: Signal<ElementRef<HTMLMediaElement> | undefined>,
    private readonly told: Signal<number>,
  ) {}

  /** Plays a file that was waited for as soon as it is there. Call it in the constructor of the player. */
  playOnceLoaded(hasFailed: Signal<boolean>, play: () => void): void {
    effect(() => {
      if (this.media() && this.isLoading()) {
        this.isLoading.set(false);
        untracked(play);
      }
    });
    effect(() => {
      if (hasFailed()) {
        this.isLoading.set(false);
      }
    });
  }

  /** Some recordings have no index and report an infinite duration, which is ignored. */
  measure({ duration }: HTMLMediaElement): void {
    this.measured.set(Number.isFinite(duration) ? duration : 0);
  }

  seek(time: number): void {
    this.currentTime.set(time);
    const element = this.media()?.nativeElement;
    if (element) {
      element.currentTime = time;
    }
  }

  rewind(): void {
    this.isPlaying.set(false);
    this.seek(0);
  }

  async start(element: HTMLMediaElement): Promise<void> {
    try {
      await element.play();
    } catch (failure) {
      const { name } = failure as DOMException;
      // No failure: a pause has interrupted the start, or the browser doesn't play without a click.
      if (name !== 'AbortError' && name !== 'NotAllowedError') {
        this.hasError.set(true);
        this.logger.error('[Playback] play() failed:', failure);
      }
    }
  }

  handleError({ error }: HTMLMediaElement): void {
    this.hasError.set(true);
    this.isPlaying.set(false);
    const kind = error ? (ERROR_KINDS[error.code] ?? `CODE_${error.code}`) : 'unknown';
    this.logger.error(`[Playback] Playback error: ${kind}`, error?.message);
  }
}
