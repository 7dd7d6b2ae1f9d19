/*
 * Lays out one page of tiles as a grid. The parent decides the number of columns and the size of a
 * tile; this component works out the rows and hands all four to the stylesheet as custom
 * properties. Events from the tiles go on to the parent, which holds the state.
 */
import { Component, computed, input, output } from '@angular/core';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

import { Call } from '../port/call-port';
import { CallParticipantComponent } from './call-participant.component';
import { CallParticipantScreenShareComponent } from './call-participant-screen-share.component';
import { TilePageEntry } from './tiles-page';

/** One page of equally big tiles. */
@Component({
  selector: 'halvio-call-participants',
  imports: [AvatarComponent, CallParticipantComponent, CallParticipantScreenShareComponent],
  templateUrl: './call-participants.component.html',
  styleUrl: './call-participants.component.scss',
  host: {
    '[style.--cols]': 'columns()',
    '[style.--rows]': 'rows()',
    '[style.--tile-width.px]': 'tileWidth()',
    '[style.--tile-height.px]': 'tileHeight()',
  },
})
export class CallParticipantsComponent {
  readonly participants = input.required<readonly TilePageEntry[]>();
  /**
   * Both kinds of tile accept undefined and bind no video as long as there is no call.
   */
  readonly call = input.required<Pick<Call, 'bindVideoElement'> | undefined>();
  /**
   * In pixels, like the width; the host binding adds the unit.
   */
  readonly tileHeight = input.required<number>();
  readonly tileWidth = input.required<number>();
  readonly cols = input.required<number>();
  readonly isReceivePaused = input(false);
  readonly customEmojiMap = input<CustomEmojiMap>(new Map());

  /** Emits the session's id, as the outputs below do. */
  readonly selectScreenShare = output<string>();
  readonly pinParticipant = output<string>();
  readonly removePinParticipant = output<string>();
  readonly resetReaction = output<string>();
  readonly openParticipants = output();

  /**
   * At least one column, even if the parent passes 0, because the rows below are divided by it.
   * Seven tiles in three columns need three rows, and an empty page still has one.
   */
  protected readonly columns = computed(() => Math.max(1, this.cols()));
  /** The rows for the tiles that are there. The page may have fewer than fit. */
  protected readonly rows = computed(() =>
    Math.max(1, Math.ceil(this.participants().length / this.columns())),
  );
}
