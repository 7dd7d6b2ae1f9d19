import { Component, ElementRef, input, output, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { Exclamation, IconComponent, Pause_Fill, Play_Fill } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { FadeComponent } from '@client/ui-kit/motion/fade.component';

import { Playback } from './playback';
import { PlaybackSliderComponent } from './playback-slider.component';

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

  protected readonly icons = { Exclamation, Pause_Fill, Play_Fill };

  private readonly audio = viewChild<ElementRef<HTMLAudioElement>>('audio');
  protected readonly playback = new Playback(this.audio, this.duration);

  constructor() {
    this.playback.playOnceLoaded(this.hasFailed, () => this.togglePlay());
  }

  protected togglePlay(): void {
    const element = this.audio()?.nativeElement;
    if (this.playback.isLoading()) {
      return;
    }
    if (!element) {
      this.playback.isLoading.set(true);
      this.loadSrc.emit();
    } else if (element.paused) {
      void this.playback.start(element);
    } else {
      element.pause();
    }
  }
}
