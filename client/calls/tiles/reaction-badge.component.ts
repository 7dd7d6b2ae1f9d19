/*
 * Shows a participant's latest reaction for a limited time. An effect turns each new reaction into
 * a call of show or clear, and a single timer leads to end, which either brings back a raised hand
 * that still has time left or empties the badge. The current signal holds what counts now, and
 * drawn derives from it what can be drawn. A hand may also be lowered through the service bus,
 * which ends in the same clear.
 */
import {
  Component,
  DestroyRef,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { EmojiComponent } from '@client/ui-kit/emoji/emoji.component';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { SwapAnimateComponent, SwapDirective } from '@client/ui-kit/motion/swap-animate.component';
import { CallReaction } from '@common/calls/call-relay';

import '../events/call-bus-events';
import { reactionPictureOrigin, safeReactionPicture } from '../events/reaction-picture';
import { CallParticipant } from '../port/call-port';
import { customReaction, isStandardEmoji, reactionLife } from './reaction-emoji';

/**
 * The id belongs to one sending of an emoji. It tells the same reaction arriving again from the
 * same emoji sent once more.
 */
interface ShownReaction {
  readonly id: string;
  readonly emojiCode: string;
  readonly imageUrl?: string;
}

/** The emoji that a participant reacts with, or the raised hand, for as long as it counts. */
@Component({
  selector: 'halvio-call-reaction-badge',
  imports: [EmojiComponent, SwapAnimateComponent, SwapDirective],
  template: `
    <vyn-swap-animate [model]="drawn()">
      <ng-template [vynSwap]="drawn()" let-reaction>
        @if (reaction) {
          <span class="badge">
            <vyn-emoji [size]="20" [emojiName]="reaction.emojiName" [customEmojiData]="reaction.custom" />
          </span>
        }
      </ng-template>
    </vyn-swap-animate>
  `,
  styles: `
    .badge {
      display: grid;
      place-items: center;
      width: 32px;
      height: 32px;
      border-radius: 50%;
      background: var(--call-shade);
    }
  `,
})
export class ReactionBadgeComponent {
  readonly participant = input.required<CallParticipant>();
  readonly customEmojiMap = input.required<CustomEmojiMap>();

  /** Emitted when the reaction shows here, so that the call may forget it. */
  readonly resetReaction = output();

  private readonly pictureOrigin = reactionPictureOrigin();
  private readonly current = signal<ShownReaction | undefined>(undefined);
  /**
   * Participants are replaced often, but the effect below runs only when the reaction itself is
   * another object.
   */
  private readonly reaction = computed(() => this.participant().reaction);
  private timer: ReturnType<typeof setTimeout> | undefined;
  /** A raised hand that a later reaction covers. It shows again after that. */
  private raisedHand: { readonly reaction: ShownReaction; readonly until: number } | undefined;

  /**
   * Yields nothing for an emoji that is neither custom nor standard, though its time still runs.
   * The comparison goes by name and picture, so a fresh object with the same content doesn't swap
   * the badge again.
   */
  protected readonly drawn = computed(
    () => {
      const reaction = this.current();
      const custom = reaction && customReaction(reaction.emojiCode, this.customEmojiMap(), reaction.imageUrl);
      return reaction && (custom || isStandardEmoji(reaction.emojiCode))
        ? { emojiName: reaction.emojiCode, custom }
        : undefined;
    },
    { equal: (a, b) => a?.emojiName === b?.emojiName && a?.custom?.imageUrl === b?.custom?.imageUrl },
  );

  constructor() {
    effect(() => {
      const reaction = this.reaction();
      const id = reaction?.custom?.reaction_id;
      // Comes first because lowering a hand may carry no emoji code and would fall through the
      // check below.
      if (reaction?.type === 'lower-hand') {
        // The event may have come before the hand was drawn.
        untracked(() => this.clear());
      } else if (reaction?.emoji_code && id) {
        const shown = {
          id,
          emojiCode: reaction.emoji_code,
          imageUrl: safeReactionPicture(reaction.custom?.image_url, this.pictureOrigin),
        };
        // Reading current in show must not make the effect depend on it. Otherwise the timer that
        // empties the badge would run the effect again, and the same reaction would reappear.
        untracked(() => this.show(shown, reaction));
      }
    });
    inject(ServiceBus)
      .on('ReceiveLowerHand')
      .pipe(takeUntilDestroyed())
      .subscribe((userId) => userId === this.participant().userId && this.clear());
    inject(DestroyRef).onDestroy(() => clearTimeout(this.timer));
  }

  /** Shows a reaction. The same emoji once more only stays longer. */
  private show(reaction: ShownReaction, { type }: CallReaction): void {
    const current = this.current();
    // The reaction is on show already. Going on would restart its time with each update that
    // repeats it.
    if (current?.id === reaction.id) {
      return;
    }
    // Only another emoji swaps the badge and lets the call forget the reaction. The same one skips
    // this and just gets a new end below.
    if (current?.emojiCode !== reaction.emojiCode) {
      this.current.set(reaction);
      this.resetReaction.emit();
    }
    const duration = reactionLife({ type });
    // Notes the end of the hand's own time, which goes on while another reaction covers it.
    if (type === 'raise-hand') {
      this.raisedHand = { reaction, until: Date.now() + duration };
    }
    this.endAfter(duration);
  }

  /**
   * There is one timer for whatever shows. Without clearing it, the end of an earlier reaction
   * would cut the next one short.
   */
  private endAfter(duration: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.end(), duration);
  }

  private end(): void {
    // Without a raised hand the end is 0, so nothing is left and the badge empties. With a hand
    // due until 15 000 and a heart that ends at 13 000, the hand returns for 2000 ms.
    const { reaction, until = 0 } = this.raisedHand ?? {};
    const left = until - Date.now();
    if (left > 0) {
      this.current.set(reaction);
      this.endAfter(left);
    } else {
      this.clear();
    }
  }

  /**
   * Forgets a covered hand too, so that it can't come back after it was lowered.
   */
  private clear(): void {
    clearTimeout(this.timer);
    this.raisedHand = undefined;
    this.current.set(undefined);
  }
}
