import { Component, DestroyRef, computed, inject, input, signal } from '@angular/core';

import { environment } from '@client/core/environment/environment';
import { AnimatedImageComponent } from '@client/core/motion/animated-image.component';
import { ReducedMotionFacade } from '@client/core/motion/reduced-motion.facade';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';
import { gifFilm } from '@common/gifs/gif-service';

import { GiphyGif } from './gif';

const RETRIES = 3;
const FIRST_DELAY_MS = 150;
const DELAY_MS = 1000;

/** One GIF in the picker. Its picture is asked for again when it doesn't come. */
@Component({
  selector: 'halvio-gif-tile',
  imports: [AnimatedImageComponent, LoaderComponent],
  template: `
    @if (isReduced()) {
      <halvio-animated-image [alt]="name()" [src]="src()" />
    } @else {
      @if (!isLoaded()) {
        <vyn-loader class="small-loader" />
      }
      <img
        loading="lazy"
        [alt]="name()"
        [class.loaded]="isLoaded()"
        [src]="src()"
        (error)="tryAgain()"
        (load)="isLoaded.set(true)"
      />
    }
  `,
  styles: `
    :host {
      position: relative;
      display: grid;
      place-items: center;
      aspect-ratio: 1;
      overflow: hidden;
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
      cursor: pointer;
    }

    img,
    halvio-animated-image {
      position: absolute;
      inset: 0;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }

    img:not(.loaded) {
      opacity: 0;
    }
  `,
})
export class GifTileComponent {
  readonly gif = input.required<GiphyGif>();

  private readonly server = inject(environment).uri.apiBase;
  protected readonly isReduced = inject(ReducedMotionFacade).isActive;
  protected readonly name = computed(() => this.gif().title || 'GIF');
  protected readonly isLoaded = signal(false);
  private readonly retry = signal(0);
  protected readonly src = computed(() => {
    const url = gifFilm(this.gif().images.fixed_width.url, this.server) ?? '';
    return this.retry() ? `${url}${url.includes('?') ? '&' : '?'}_retry=${this.retry()}` : url;
  });
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  protected tryAgain(): void {
    const made = this.retry();
    if (made < RETRIES) {
      this.timer = setTimeout(() => this.retry.set(made + 1), made === 0 ? FIRST_DELAY_MS : DELAY_MS * made);
    }
  }
}
