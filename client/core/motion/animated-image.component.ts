import { Component, ElementRef, computed, effect, inject, input, signal, viewChild } from '@angular/core';

import { LoggerService } from '../logging/logger.service';
import { isGifSource, playAnimatedImage } from './animated-image-player';
import { ReducedMotionFacade } from './reduced-motion.facade';

const MAX_LOOPS = 3;

/** An image. While motion is reduced, an animated one stops after three rounds. */
@Component({
  selector: 'halvio-animated-image',
  template: `
    @if (showCanvas()) {
      <canvas #canvas role="img" [attr.aria-label]="alt()"></canvas>
    } @else {
      <img [src]="src()" [alt]="alt()" />
    }
  `,
  styles: `
    :host {
      display: inline-block;
      line-height: 0;
    }
    canvas,
    img {
      width: 100%;
      height: 100%;
      object-fit: inherit;
    }
  `,
})
export class AnimatedImageComponent {
  private readonly logger = inject(LoggerService);
  private readonly reducedMotion = inject(ReducedMotionFacade);

  readonly src = input.required<string>();
  readonly alt = input('');
  readonly mimeType = input<string>();

  private readonly canvas = viewChild<ElementRef<HTMLCanvasElement>>('canvas');
  private readonly failedSrc = signal<string | undefined>(undefined);
  protected readonly showCanvas = computed(
    () =>
      this.reducedMotion.isActive() &&
      isGifSource(this.src(), this.mimeType()) &&
      this.failedSrc() !== this.src(),
  );

  constructor() {
    effect((onCleanup) => {
      const canvas = this.canvas()?.nativeElement;
      const src = this.src();
      if (this.showCanvas() && canvas) {
        const playback = new AbortController();
        onCleanup(() => playback.abort());
        void this.play(canvas, src, playback.signal);
      }
    });
  }

  private async play(canvas: HTMLCanvasElement, src: string, signal: AbortSignal): Promise<void> {
    const isShown = await playAnimatedImage(canvas, src, signal, {
      maxLoops: MAX_LOOPS,
      onDecoderFailure: (failure) =>
        this.logger.warn(
          '[AnimatedImage] ImageDecoder path failed; falling back to still frame for the rest of the session',
          failure,
        ),
      onFatalFailure: (failure) => this.logger.error('[AnimatedImage] Failed to render GIF', failure),
    });
    if (!isShown && !signal.aborted) {
      this.failedSrc.set(src);
    }
  }
}
