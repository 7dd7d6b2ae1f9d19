import {
  Component,
  ElementRef,
  computed,
  effect,
  input,
  linkedSignal,
  output,
  signal,
  viewChild,
} from '@angular/core';

import { OrgUser } from '@client/orgs/users/org-user';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';

import { CallAloneWarningComponent } from '../controls/call-alone-warning.component';
import { CallControlsComponent } from '../controls/call-controls.component';
import { CallHeaderComponent } from '../controls/call-header.component';
import { CallPerson } from '../controls/participant-rows';
import { CallHelpers } from '../events/call-helpers';
import { Call, CallParticipant } from '../port/call-port';
import { CallParticipantScreenShareComponent } from '../tiles/call-participant-screen-share.component';
import { CallParticipantComponent } from '../tiles/call-participant.component';
import { CallParticipantsComponent } from '../tiles/call-participants.component';
import { TilePageEntry, assignTiles } from '../tiles/tiles-page';
import { CallControls } from './call-controls';
import { CallLayoutMode } from './call-layout-mode';
import { CallTheme } from './call-theme';
import { CallNoticesComponent } from './cues/call-notices.component';
import { FloatingReactionsComponent } from './cues/floating-reactions.component';
import { elementSize } from './element-size';
import { determineTilesPerPage } from './grid-fit';
import { followIncomingVideo, incomingVideoCap } from './incoming-video';
import { followReconnecting } from './reconnecting';
import { ShareRatio } from './share-ratio';

/** What the view needs of the call itself; everything else reaches it through inputs. */
export type ShownCall = Pick<
  Call,
  'type' | 'bindVideoElement' | 'setIncomingVideoEnabled' | 'setPreferredIncomingVideoDimensions'
> & { readonly state: Pick<Call['state'], 'connection$'> };

/** A body wider than this has the main picture beside the grid instead of above it. */
const SIDE_BY_SIDE_WIDTH = 620;
const RESIZE_MS = 300;
/** Below this a strip of tiles would leave the main picture no height worth looking at. */
const LEAST_SPLIT_HEIGHT = 260;

/**
 * The screen of a running call. It keeps nothing of the call itself: whoever shows it gives it the state and does
 * what it asks for, so that the same view serves a side bar and a window of its own.
 */
@Component({
  selector: 'halvio-call',
  imports: [
    CallAloneWarningComponent,
    CallControlsComponent,
    CallHeaderComponent,
    CallNoticesComponent,
    CallParticipantComponent,
    CallParticipantScreenShareComponent,
    CallParticipantsComponent,
    FloatingReactionsComponent,
  ],
  templateUrl: './call.component.html',
  styleUrl: './call.component.scss',
  host: {
    class: 'theme-dark',
    '[attr.data-call-theme]': 'theme()',
    '[class.standalone]': 'isStandalone()',
  },
})
export class CallComponent {
  /** Everybody in the call, the person themselves included. */
  readonly participants = input.required<readonly CallParticipant[]>();
  readonly call = input.required<ShownCall | undefined>();
  readonly layout = input.required<CallLayoutMode>();
  readonly users = input.required<readonly OrgUser[]>();
  /** A rank by session id. The person who has spoken last ranks highest. */
  readonly speakerOrder = input.required<Readonly<Record<string, number>>>();
  readonly isCallInitialized = input.required<boolean>();
  /** Whether the call shows in a window of its own. */
  readonly isStandalone = input(false);
  readonly theme = input<CallTheme>('default');
  readonly isMicrophoneMuted = input(false);
  readonly isCameraOff = input(false);
  readonly isScreenSharing = input(false);
  readonly isHandRaised = input(false);
  /** The other person whom the main pane shows. */
  readonly activeSpeaker = input<CallParticipant>();
  /** The participant whose screen the main pane shows. */
  readonly primaryScreenSharer = input<CallParticipant>();
  readonly unpinnedScreenSharers = input<readonly CallParticipant[]>([]);
  readonly canInvite = input(false);
  readonly canRemoveVisitors = input(false);
  readonly controls = input<CallControls>('Member');
  readonly showAloneWarning = input(false);
  readonly aloneWarningSecondsRemaining = input(0);
  readonly customEmojiMap = input<CustomEmojiMap>(new Map());

  readonly toggleMicrophone = output();
  readonly toggleCamera = output();
  readonly toggleScreenShare = output();
  readonly leaveCall = output();
  readonly openSettings = output();
  readonly popOut = output();
  readonly dock = output();
  readonly unpinScreenShare = output();
  /** Emits the session's id, as the next two and `resetReaction` do. */
  readonly pinScreenShare = output<string>();
  readonly pinParticipant = output<string>();
  readonly removePinParticipant = output<string>();
  readonly setAutoLayout = output();
  readonly setSpotlightLayout = output();
  readonly setCompactLayout = output();
  /** Emits the user's id. */
  readonly muteUser = output<string>();
  /** Emits the emoji's code. */
  readonly sendReaction = output<string>();
  readonly resetReaction = output<string>();
  readonly raiseHand = output();
  readonly stayInCall = output();
  readonly addPeople = output();
  readonly removeVisitor = output<CallPerson>();

  private readonly body = viewChild<ElementRef<HTMLElement>>('body');
  private readonly grid = viewChild<ElementRef<HTMLElement>>('grid');
  private readonly controlBar = viewChild(CallControlsComponent);
  private readonly bodySize = elementSize(this.body);
  private readonly gridSize = elementSize(this.grid);

  protected readonly isAudioOnly = computed(() => CallHelpers.isAudioOnlyCall(this.call()));
  protected readonly localParticipant = computed(() =>
    this.participants().find(({ isLocalParticipant }) => isLocalParticipant),
  );
  protected readonly isHorizontalLayout = computed(() => (this.bodySize()?.width ?? 0) > SIDE_BY_SIDE_WIDTH);
  /** Panes follow the window at once; only a change of the layout is animated. */
  protected readonly isResizing = signal(false);

  private readonly isAlone = computed(() => this.participants().length <= 1);
  /** Whether a grid would show only the person themselves and a number, but none of the others. */
  private readonly isTooSmallForGrid = computed(() => {
    const size = this.bodySize();
    const count = this.participants().length;
    return count > 2 && !!size && determineTilesPerPage(size.width, size.height, count).capacity <= 2;
  });
  protected readonly showSplitGrid = computed(
    () =>
      !this.isAlone() &&
      (!!this.primaryScreenSharer() || this.layout() !== CallLayoutMode.Auto || this.isTooSmallForGrid()),
  );
  private readonly isCramped = computed(
    () => !this.isHorizontalLayout() && (this.bodySize()?.height ?? Infinity) < LEAST_SPLIT_HEIGHT,
  );
  /** Whether the main picture has all the room. */
  protected readonly hideGrid = computed(
    () => this.showSplitGrid() && (this.isCramped() || this.layout() === CallLayoutMode.Spotlight),
  );
  /** The small tiles in the corner of a main picture that fills the call. */
  protected readonly floatingParticipants = computed(() => {
    const speaker = this.primaryScreenSharer() && this.activeSpeaker();
    return this.hideGrid() && !this.isCramped()
      ? [speaker, this.localParticipant()].filter((one) => !!one)
      : [];
  });

  /** The speaker as a list of one, so that another speaker gets a new tile. */
  protected readonly mainSpeaker = computed(() => {
    const speaker = this.activeSpeaker();
    return this.showSplitGrid() && !this.primaryScreenSharer() && speaker ? [speaker] : [];
  });
  private readonly gridParticipants = computed(() => {
    const inMainPane = this.mainSpeaker()[0]?.sessionId;
    return this.participants().filter(({ sessionId }) => sessionId !== inMainPane);
  });

  protected readonly shareRatio = new ShareRatio(computed(() => this.primaryScreenSharer()?.sessionId));
  /** The length of the pane with a shared screen, which has the screen's shape, so that no room is lost around it. */
  protected readonly paneLength = computed(() => {
    const ratio = this.shareRatio.value();
    const body = this.bodySize();
    if (!ratio || !body || this.hideGrid() || this.layout() !== CallLayoutMode.Auto) {
      return undefined;
    }
    return Math.round(this.isHorizontalLayout() ? body.height * ratio : body.width / ratio);
  });

  private readonly tilesWanted = computed(
    () => this.gridParticipants().length + this.unpinnedScreenSharers().length,
  );
  protected readonly gridFit = computed(() => {
    const size = this.gridSize();
    if (!size || !this.gridParticipants().length) {
      return undefined;
    }
    const isStrip = this.showSplitGrid() && this.layout() === CallLayoutMode.Compact;
    const limit = this.isHorizontalLayout() ? { maxCols: 1 } : { maxRows: 1 };
    return determineTilesPerPage(size.width, size.height, this.tilesWanted(), isStrip ? limit : {});
  });

  protected readonly tilesPage = linkedSignal<
    { readonly candidates: Parameters<typeof assignTiles>[0]; readonly capacity: number },
    readonly TilePageEntry[]
  >({
    source: () => ({
      candidates: {
        participants: this.gridParticipants(),
        screenSharers: this.unpinnedScreenSharers(),
        speakerOrder: this.speakerOrder(),
      },
      capacity: this.gridFit()?.capacity ?? 0,
    }),
    computation: ({ candidates, capacity }, before) =>
      capacity ? assignTiles(candidates, capacity, before?.value) : [],
  });

  protected readonly isReconnecting = followReconnecting(this.call);
  protected readonly isReceivePaused = followIncomingVideo(
    this.call,
    computed(() => {
      const fit = this.gridFit();
      return fit && !this.hideGrid() ? incomingVideoCap(fit, this.tilesPage()) : undefined;
    }),
  );

  constructor() {
    effect((onCleanup) => {
      if (this.bodySize()) {
        this.isResizing.set(true);
        const timer = setTimeout(() => this.isResizing.set(false), RESIZE_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  protected openParticipantsMenu(): void {
    this.controlBar()?.showParticipantsMenu();
  }
}
