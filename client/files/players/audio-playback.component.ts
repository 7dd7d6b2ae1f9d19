import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { LoggerService } from '@client/core/logging/logger.service';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { Exclamation, IconComponent, Pause_Fill, Play_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

import { MediaLength } from './media-length';
import { PlaybackSliderComponent } from './playback-slider.component';
import { startPlaying } from './start-playing';

const ERROR_KINDS = ['', 'ABORTED', 'NETWORK', 'DECODE', 'SRC_NOT_SUPPORTED'];

/** Plays an audio file. The file is requested at the first press of play, since most are never played. */
@Component({
  selector: 'halvio-audio-playback',
  imports: [
    ButtonNameDirective,
    FadeComponent,
    IconComponent,
    LoaderComponent,
    MatTooltip,
    PlaybackSliderComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './audio-playback.component.html',
  styleUrl: './audio-playback.component.scss',
})
export class AudioPlaybackComponent {
  /** Object URL of the file; undefined until it is loaded. */
  readonly fullSrc = input.required<string | undefined>();
  readonly fileName = input.required<string>();
  /** In seconds; 0 when the service doesn't know it. */
  readonly duration = input.required<number>();
  /**
   * True after the file couldn't be loaded. The player then stops waiting, and the next press requests it
   * again.
   */
  readonly hasFailed = input(false);
  readonly loadSrc = output();

  protected readonly isPlaying = signal(false);
  protected readonly currentTime = signal(0);
  /** True while the player waits for the file that it requested. */
  protected readonly isLoading = signal(false);
  protected readonly hasError = signal(false);
  protected readonly icons = { Exclamation, Pause_Fill, Play_Fill };

  private readonly logger = inject(LoggerService);
  private readonly audio = viewChild<ElementRef<HTMLAudioElement>>('audio');
  private readonly element = computed(() => this.audio()?.nativeElement);
  protected readonly length = new MediaLength(this.duration);

  constructor() {
    effect(() => {
      const element = this.element();
      if (element && untracked(this.isLoading)) {
        this.isLoading.set(false);
        void this.start(element);
      }
    });
    effect(() => {
      if (this.hasFailed()) {
        this.isLoading.set(false);
      }
    });
  }

  protected togglePlay(): void {
    const element = this.element();
    if (this.isLoading()) {
      return;
    }
    if (!element) {
      this.isLoading.set(true);
      this.loadSrc.emit();
    } else if (element.paused) {
      void this.start(element);
    } else {
      element.pause();
    }
  }

  protected seek(time: number): void {
    this.currentTime.set(time);
    const element = this.element();
    if (element) {
      element.currentTime = time;
    }
  }

  protected audioEnded(): void {
    this.isPlaying.set(false);
    this.seek(0);
  }

  protected handleError({ error }: HTMLAudioElement): void {
    this.hasError.set(true);
    this.isPlaying.set(false);
    const kind = error ? (ERROR_KINDS[error.code] ?? `CODE_${error.code}`) : 'unknown';
    this.logger.error(`[AudioPlayback] Audio playback error: ${kind}`, error?.message);
  }

  private async start(element: HTMLAudioElement): Promise<void> {
    try {
      await startPlaying(element);
    } catch (failure) {
      this.hasError.set(true);
      this.logger.error('[AudioPlayback] play() failed:', failure);
    }
  }
}
