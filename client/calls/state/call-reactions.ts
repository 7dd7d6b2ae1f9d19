import { Service, inject } from '@angular/core';
import { patchState } from '@ngrx/signals';
import {
  EMPTY,
  Observable,
  Subscription,
  concatMap,
  delay,
  distinctUntilChanged,
  groupBy,
  map,
  merge,
  mergeMap,
  of,
  switchMap,
  timer,
} from 'rxjs';

import { ServiceBus } from '@client/core/bus/service-bus';
import { SoundType } from '@client/core/sounds/sound-type';
import { EmojiSearchService } from '@client/ui-kit/emoji/emoji-search.service';

import { CallBusEvents } from '../events/call-bus-events';
import { CallReactionEvent, CallReactionReader } from '../events/call-reaction-reader';
import { reactionPictureOrigin } from '../events/reaction-picture';
import { StreamApiService } from '../kit/stream-api.service';
import { Call } from '../port/call-port';
import { CallCues } from '../sound/call-cues';
import { RAISED_HAND_MS, reactionLife } from '../tiles/reaction-emoji';
import { callAttempts } from './call-attempts';
import { CallStore } from './call-store';
import { CallOrg } from './people/call-org';

/** The pause between two reactions that arrive together. */
const SPACING_MS = 80;
/**
 * The longest picture that is sent, in characters. A longer one would hold up the call's line, or break it, and people
 * of the org have it anyway.
 */
const LONGEST_PICTURE = 64 * 1024;

/** Sends and receives reactions and raised hands. */
@Service()
export class CallReactions {
  private readonly state = inject(CallStore).state;
  private readonly stream = inject(StreamApiService);
  private readonly bus = inject(ServiceBus);
  private readonly cues = inject(CallCues);
  private readonly succeeds = callAttempts();
  private readonly org = inject(CallOrg);
  private readonly skinTone = inject(EmojiSearchService).getEmojiSkinTone;
  private readonly reader = new CallReactionReader(reactionPictureOrigin());

  private lowering: ReturnType<typeof setTimeout> | undefined;

  readonly sendReaction = async (emojiCode: string): Promise<void> => {
    const picture = this.customEmojiUrl(emojiCode);
    const imageUrl = picture && picture.length <= LONGEST_PICTURE ? picture : undefined;
    if (await this.succeeds(this.stream.sendReaction({ id: this.newId(), emojiCode, imageUrl }))) {
      this.cues.play(SoundType.CallReaction);
    }
  };

  /** Raises the hand or lowers it. A raised one falls by itself after a while. */
  readonly raiseHand = async (): Promise<void> => {
    if (this.state.isHandRaised()) {
      return this.lowerHand();
    }
    const emojiCode = `:raised_hand:${this.skinTone()}`;
    if (await this.succeeds(this.stream.sendRaiseHand({ id: this.newId('raise-'), emojiCode }))) {
      patchState(this.state, { isHandRaised: true });
      this.lowering = setTimeout(() => void this.lowerHand(), RAISED_HAND_MS);
    }
  };

  follow(call: Call): Subscription {
    const following = call.state.participants$
      .pipe(mergeMap((participants) => this.spaced(this.reader.read(participants, this.customEmojiUrl))))
      .subscribe((event) => this.show(event));
    following.add(this.outdated(call).subscribe((sessionId) => call.resetReaction(sessionId)));
    following.add(() => clearTimeout(this.lowering));
    return following;
  }

  /**
   * Emits participants whose reaction is over. Without this, people who get a tile later would show a reaction of long
   * ago.
   */
  private outdated({ state }: Call): Observable<string> {
    return state.participants$.pipe(
      concatMap((participants) => participants),
      groupBy(({ sessionId }) => sessionId),
      mergeMap((ofOne) =>
        ofOne.pipe(
          map(({ reaction }) => reaction),
          distinctUntilChanged(),
          switchMap((reaction) => (reaction ? timer(reactionLife(reaction)) : EMPTY)),
          map(() => ofOne.key),
        ),
      ),
    );
  }

  private spaced(events: readonly CallReactionEvent[]): Observable<CallReactionEvent> {
    const [lowered, shown] = [events.filter(isLowered), events.filter((event) => !isLowered(event))];
    // The first one shows at once, or the news that the hand is down again could come before it.
    const spaced = shown.map((event, position) =>
      position ? of(event).pipe(delay(position * SPACING_MS)) : of(event),
    );
    return merge(lowered, ...spaced);
  }

  private show(event: CallReactionEvent): void {
    switch (event.kind) {
      case 'LowerHand':
        return this.bus.publish(CallBusEvents.ReceiveLowerHand, event.userId);
      case 'RaiseHand':
        if (event.reaction.userId !== this.state.ownUserId()) {
          this.cues.play(SoundType.RaiseHand);
        }
        return this.bus.publish(CallBusEvents.ReceiveRaiseHand, event.reaction);
      case 'Reaction':
        return this.bus.publish(CallBusEvents.ReceiveReaction, event.reaction);
    }
  }

  private async lowerHand(): Promise<void> {
    clearTimeout(this.lowering);
    patchState(this.state, { isHandRaised: false });
    await this.succeeds(this.stream.sendLowerHand(this.newId('lower-')));
  }

  private newId(kind = ''): string {
    return `${this.state.ownUserId()}-${kind}${Date.now()}`;
  }

  private readonly customEmojiUrl = (emojiCode: string): string | undefined =>
    this.org.customEmojiMap().get(emojiCode.replaceAll(':', ''))?.imageUrl;
}

const isLowered = ({ kind }: CallReactionEvent) => kind === 'LowerHand';
