/*
 * Turns each ReceiveReaction message on the bus into an entry that floats over the call for ten
 * seconds and then goes. The subscription fills a TimedEntries store, whose signal feeds the
 * computed list that the template loops over. Name and custom emoji are looked up once, when the
 * message arrives, so a later change of the inputs leaves reactions on screen as they were.
 */
import { Component, DestroyRef, computed, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';
import { CustomEmoji, CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

import '../../events/call-bus-events';
import { CallParticipant } from '../../port/call-port';
import { customReaction } from '../../tiles/reaction-emoji';
import { CallReactionComponent } from './call-reaction.component';
import { TimedEntries } from './timed-entries';

/** The time that a reaction takes to the top. */
const LIFE_MS = 10_000;
/** The part of the width in which reactions start, in percent. */
const START_RANGE = 30;

interface FloatingReaction {
  readonly emojiName: string;
  readonly participantName: string;
  readonly custom?: CustomEmoji;
  /**
   * Whole percent from 0 to 30: a random 0.5 becomes 15.
   */
  readonly left: number;
}

/** The layer in which reactions float up over the call. */
@Component({
  selector: 'halvio-call-floating-reactions',
  imports: [CallReactionComponent],
  template: `
    @for (reaction of reactions(); track reaction) {
      <div class="path" [style.left.%]="reaction.left">
        <halvio-call-reaction
          [emojiName]="reaction.emojiName"
          [participantName]="reaction.participantName"
          [customEmojiData]="reaction.custom"
        />
      </div>
    }
  `,
  styleUrl: './floating-reactions.component.scss',
})
export class FloatingReactionsComponent {
  readonly participants = input.required<readonly CallParticipant[]>();
  readonly customEmojiMap = input.required<CustomEmojiMap>();

  private readonly entries = new TimedEntries<FloatingReaction>(LIFE_MS);
  /**
   * A new array of the same entry objects. The template tracks by object, so elements already on
   * screen are kept when another reaction comes or goes.
   */
  protected readonly reactions = computed(() => [...this.entries.all().values()]);

  constructor() {
    inject(ServiceBus)
      .on('ReceiveReaction')
      .pipe(takeUntilDestroyed())
      .subscribe(({ id, userId, emojiCode, imageUrl }) => {
        this.entries.add(id, {
          emojiName: emojiCode,
          participantName: this.participants().find((one) => one.userId === userId)?.name || 'Unknown',
          custom: customReaction(emojiCode, this.customEmojiMap(), imageUrl),
          left: Math.round(Math.random() * START_RANGE),
        });
      });
    // Stops timers that still run, which would otherwise fire after the layer is gone.
    inject(DestroyRef).onDestroy(() => this.entries.clear());
  }
}
