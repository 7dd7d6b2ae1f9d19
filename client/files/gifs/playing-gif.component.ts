/*
 * Plays a GIF's film muted, and shows its name instead once the video reports an error. When the
 * first data has loaded, playback is also started from code, because the returned promise tells
 * whether the browser refused.
 */
import { Component, DestroyRef, DOCUMENT, inject, input, signal } from '@angular/core';

import { LoopLimitDirective } from '@client/core/motion/loop-limit.directive';

/** The silent film of a GIF. It plays by itself. */
@Component({
  selector: 'halvio-playing-gif',
  imports: [LoopLimitDirective],
  template: `
    @if (hasFailed()) {
      <span>{{ name() }}</span>
    } @else {
      <video
        #film
        autoplay
        halvioLoopLimit
        playsinline
        role="img"
        [attr.aria-label]="name()"
        [muted]="true"
        [src]="src()"
        (error)="hasFailed.set(true)"
        (loadeddata)="playVideo(film)"
      ></video>
    }
  `,
  styles: `
    :host {
      display: grid;
      place-items: center;
      overflow: hidden;
      border-radius: var(--radius-100);
      background: var(--color-surface-muted);
    }

    video {
      display: block;
      width: 100%;
      height: 100%;
      object-fit: cover;
    }

    span {
      padding: 8px;
      color: var(--color-text-secondary);
      text-align: center;
    }
  `,
})
export class PlayingGifComponent {
  readonly src = input.required<string>();
  readonly name = input.required<string>();

  protected readonly hasFailed = signal(false);
  private readonly document = inject(DOCUMENT);
  /**
   * Aborting it on destroy removes a click listener that is still waiting.
   */
  private readonly lifetime = new AbortController();

  constructor() {
    inject(DestroyRef).onDestroy(() => this.lifetime.abort());
  }

  /** Some browsers let nothing play before the first click on the page. */
  protected playVideo(film: HTMLVideoElement): void {
    // A refusal is no load error, so the video stays in place and the next click anywhere on the
    // page tries again.
    film.play().catch(() => {
      const { signal } = this.lifetime;
      const again = () => void film.play().catch(() => undefined);
      // Used up after one click; a second refusal is ignored.
      this.document.addEventListener('click', again, { once: true, signal });
    });
  }
}
