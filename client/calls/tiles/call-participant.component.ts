/*
 * Shows one participant and binds their camera track to the video element whenever the template
 * has one and there is a call. What the template shows is derived from the participant input, so a
 * new participant object updates it all. Pinning isn't decided here: the tile asks its parent
 * through an output, and the pin changes when the participant comes back changed. Two timers delay
 * work, one for binding and one for the pin, and both are cancelled when the tile goes.
 */
import {
  Component,
  DestroyRef,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  viewChild,
} from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { AvatarComponent } from '@client/ui-kit/avatar/avatar.component';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { CustomEmojiMap } from '@client/ui-kit/emoji/emoji-record';
import { Invitee, Pin_Fill } from '@client/ui-kit/icons';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';

import { CallHelpers } from '../events/call-helpers';
import { Call, CallParticipant } from '../port/call-port';
import { CallVideoPausedComponent } from './call-video-paused.component';
import { ReactionBadgeComponent } from './reaction-badge.component';
import { SpeakingLevelComponent } from './speaking-level.component';

/** The time in which the tooltip disappears. The pin changes after that, since it changes the text. */
const PIN_DELAY_MS = 200;

/** One person in the call: the picture of the camera or the avatar, with what they do at the moment. */
@Component({
  selector: 'halvio-call-participant',
  imports: [
    AvatarComponent,
    ButtonComponent,
    CallVideoPausedComponent,
    IconComponent,
    MatTooltip,
    ReactionBadgeComponent,
    SpeakingLevelComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './call-participant.component.html',
  styleUrls: ['./tile.scss', './call-participant.component.scss'],
  host: {
    role: 'group',
    '[attr.aria-label]': 'name()',
    '[class.floating]': 'isFloating()',
    '[class.speaking]': 'participant().isSpeaking && hasAudio()',
  },
})
export class CallParticipantComponent {
  readonly participant = input.required<CallParticipant>();
  readonly call = input.required<Pick<Call, 'bindVideoElement'> | undefined>();
  readonly mode = input.required<'grid' | 'spotlight'>();
  /** Whether this is one of the small tiles over the main picture. */
  readonly isFloating = input(false);
  readonly customEmojiMap = input<CustomEmojiMap>(new Map());

  readonly pinParticipant = output();
  readonly removePinParticipant = output();
  readonly resetReaction = output<string>();

  protected readonly icons = { Invitee, Pin_Fill };

  protected readonly name = computed(() => this.participant().name || 'Unknown');
  protected readonly hasVideo = computed(() => this.participant().publishedTracks.includes('video'));
  protected readonly hasAudio = computed(() => this.participant().publishedTracks.includes('audio'));
  /**
   * Counts only while the camera is published, so a track that is still listed as paused after the
   * camera went off shows no notice.
   */
  protected readonly isVideoPaused = computed(
    () => this.hasVideo() && this.participant().pausedTracks.includes('video'),
  );
  /**
   * A local pin counts whatever its time is. Any other pin needs a pinnedAt above 0.
   */
  protected readonly isPinned = computed(() => {
    const { pin } = this.participant();
    return !!pin && (pin.isLocalPin || pin.pinnedAt > 0);
  });
  protected readonly pinText = computed(() => (this.isPinned() ? 'Remove Pin' : 'Pin participant'));
  protected readonly isVisitor = computed(() => CallHelpers.isVisitor(this.participant()));
  protected readonly avatarColor = computed(() => CallHelpers.avatarColor(this.participant()));

  /**
   * Undefined while the template holds no video element. As a signal it runs the effect below
   * again when the element comes or goes.
   */
  private readonly video = viewChild<ElementRef<HTMLVideoElement>>('video');
  /**
   * Keeps the effect from binding again on each update of the participant, as it passes on only a
   * different id.
   */
  private readonly sessionId = computed(() => this.participant().sessionId);
  private pinTimer: ReturnType<typeof setTimeout> | undefined;

  constructor() {
    effect((onCleanup) => {
      const video = this.video()?.nativeElement;
      const call = this.call();
      const sessionId = this.sessionId();
      if (!video || !call) {
        return;
      }
      let unbind: (() => void) | undefined;
      // Binds in a later task. If the inputs change or the tile goes before that, the cleanup
      // cancels the timer and the call is never asked. It also runs outside the effect, so signals
      // that the call reads while binding don't trigger the effect.
      const timer = setTimeout(() => (unbind = call.bindVideoElement(video, sessionId, 'videoTrack')));
      // Either the timer is still pending or the video is bound, and this handles both. It runs
      // before each new run and on destruction.
      onCleanup(() => {
        clearTimeout(timer);
        unbind?.();
      });
    });
    // A tile that disappears within the delay no longer asks for a change of its pin.
    inject(DestroyRef).onDestroy(() => clearTimeout(this.pinTimer));
  }

  /**
   * Asks the parent to pin or unpin once the tooltip is gone. A second click within the delay
   * replaces the first, so the parent is asked once.
   */
  protected togglePin(tooltip: MatTooltip): void {
    // Chosen at the click and not when the timer fires, so the person gets what the button
    // offered, even if the pin changes in between.
    const change = this.isPinned() ? this.removePinParticipant : this.pinParticipant;
    tooltip.hide();
    clearTimeout(this.pinTimer);
    this.pinTimer = setTimeout(() => change.emit(), PIN_DELAY_MS);
  }
}
