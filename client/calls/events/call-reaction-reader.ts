import { CallParticipant } from '../port/call-port';
import { ReceivedReaction } from './call-bus-events';
import { safeReactionPicture } from './reaction-picture';

export type CallReactionEvent =
  | { readonly kind: 'Reaction' | 'RaiseHand'; readonly reaction: ReceivedReaction }
  | { readonly kind: 'LowerHand'; readonly userId: string };

/**
 * Turns the reactions that participants show into events. Each reaction is reported once in the life of the window,
 * however often the call repeats it.
 */
export class CallReactionReader {
  private readonly reported = new Set<string>();

  /**
   * The origin from which pictures are shown that other people name. Pictures in the address itself are shown as well.
   */
  constructor(private readonly pictureOrigin: string) {}

  read(
    participants: readonly CallParticipant[],
    customEmojiUrl: (emojiCode: string) => string | undefined,
  ): CallReactionEvent[] {
    return participants.flatMap(({ userId, reaction }): CallReactionEvent | [] => {
      if (!reaction?.custom) {
        return [];
      }
      const { type, emoji_code: emojiCode, custom } = reaction;
      const id = custom.reaction_id ?? '';
      if (this.reported.has(id)) {
        return [];
      }
      this.reported.add(id);
      if (type === 'lower-hand') {
        return { kind: 'LowerHand', userId };
      }
      if (!emojiCode) {
        return [];
      }
      const imageUrl = customEmojiUrl(emojiCode) ?? safeReactionPicture(custom.image_url, this.pictureOrigin);
      return {
        kind: type === 'raise-hand' ? 'RaiseHand' : 'Reaction',
        reaction: { id, userId, emojiCode, ...(imageUrl && { imageUrl }) },
      };
    });
  }
}
