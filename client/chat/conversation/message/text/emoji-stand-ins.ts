import { LoggerService } from '@client/core/logging/logger.service';
import { isGifSource, playAnimatedImage } from '@client/core/motion/animated-image-player';
import { customEmojiNameOf } from '@client/ui-kit/emoji/custom-emoji-class';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

const MAX_LOOPS = 3;
/** Emoji this far from the visible area play already. */
const MARGIN = '100px';

interface StandIn {
  readonly canvas: HTMLCanvasElement;
  readonly url: string;
  playback?: AbortController;
}

/**
 * The org's animated emoji are backgrounds, which never stop. Canvases in their place play each animation a
 * few times while it is in view, and keep its last picture.
 */
export class EmojiStandIns {
  private readonly standIns = new Map<HTMLElement, StandIn>();
  private readonly visibility = new IntersectionObserver((entries) => this.onVisibility(entries), {
    rootMargin: MARGIN,
  });
  private readonly changes = new MutationObserver(() => this.update(this.customEmoji));
  private customEmoji: CustomEmojiMap = new Map();

  constructor(
    private readonly text: HTMLElement,
    private readonly logger: LoggerService,
  ) {
    this.changes.observe(text, { childList: true, subtree: true });
  }

  update(customEmoji: CustomEmojiMap): void {
    this.customEmoji = customEmoji;
    const shown = new Set(this.text.querySelectorAll<HTMLElement>('.qv-ql-emoji-custom'));
    for (const emoji of shown) {
      const url = customEmoji.get(customEmojiNameOf(emoji) ?? '')?.imageUrl;
      if (url && isGifSource(url) && !this.standIns.has(emoji)) {
        this.replace(emoji, url);
      }
    }
    for (const emoji of this.standIns.keys()) {
      if (!shown.has(emoji)) {
        this.restore(emoji);
      }
    }
  }

  destroy(): void {
    this.changes.disconnect();
    [...this.standIns.keys()].forEach((emoji) => this.restore(emoji));
    this.visibility.disconnect();
  }

  private replace(emoji: HTMLElement, url: string): void {
    const canvas = document.createElement('canvas');
    canvas.className = 'qv-ql-emoji-custom-canvas';
    canvas.ariaHidden = 'true';
    // Keeps its text, which is copied and read out.
    emoji.style.width = '0';
    emoji.after(canvas);
    this.standIns.set(emoji, { canvas, url });
    this.visibility.observe(canvas);
  }

  private restore(emoji: HTMLElement): void {
    const standIn = this.standIns.get(emoji);
    standIn?.playback?.abort();
    standIn?.canvas.remove();
    emoji.style.width = '';
    this.standIns.delete(emoji);
  }

  private onVisibility(entries: readonly IntersectionObserverEntry[]): void {
    for (const { target, isIntersecting } of entries) {
      const standIn = [...this.standIns.values()].find(({ canvas }) => canvas === target);
      // An emoji that comes back into view plays from the start.
      standIn?.playback?.abort();
      if (standIn && isIntersecting) {
        void this.play(standIn);
      }
    }
  }

  private async play(standIn: StandIn): Promise<void> {
    const playback = new AbortController();
    standIn.playback = playback;
    const hasPlayed = await playAnimatedImage(standIn.canvas, standIn.url, playback.signal, {
      maxLoops: MAX_LOOPS,
      onDecoderFailure: (failure) =>
        this.logger.warn(
          '[MessageCustomEmojiReducedMotion] ImageDecoder path failed; falling back to still frame for the rest of the session',
          failure,
        ),
      onFatalFailure: (failure) =>
        this.logger.error('[MessageCustomEmojiReducedMotion] Failed to render GIF', failure),
    });
    if (hasPlayed && !playback.signal.aborted) {
      this.visibility.unobserve(standIn.canvas);
    }
  }
}
