/*
 * Shows a shared screen by binding the call's screen track to the video element in the template.
 * An effect does this while there is a call, the participant shares and receiving isn't paused,
 * and undoes it as soon as one of these or the session changes. In the spotlight the tile also
 * reports the size of the incoming picture to its parent.
 */
import { Component, ElementRef, computed, effect, input, output, viewChild } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ShareScreen_Fill, Spotlight_Fill } from '@client/ui-kit/icons';
import { IconComponent } from '@client/ui-kit/icons/icon.component';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { Call, CallParticipant } from '../port/call-port';
import { CallVideoPausedComponent } from './call-video-paused.component';

export interface VideoDimensions {
  readonly width: number;
  readonly height: number;
}

/** The screen that a participant shares. */
@Component({
  selector: 'halvio-call-participant-screen-share',
  imports: [
    ButtonComponent,
    CallVideoPausedComponent,
    IconComponent,
    LoaderComponent,
    MatTooltip,
    TooltipIfClippedDirective,
  ],
  templateUrl: './call-participant-screen-share.component.html',
  styleUrls: ['./tile.scss', './call-participant-screen-share.component.scss'],
  host: { '[class.spotlight]': "mode() === 'spotlight'" },
})
export class CallParticipantScreenShareComponent {
  readonly participant = input.required<CallParticipant>();
  readonly call = input.required<Pick<Call, 'bindVideoElement'> | undefined>();
  /** Where the tile shows. In the grid it lies in a button that brings it into the spotlight. */
  readonly mode = input.required<'grid' | 'spotlight'>();
  /** Whether no pictures arrive, because nobody sees the window. */
  readonly isReceivePaused = input(false);

  readonly removeSpotlight = output();
  /**
   * Carries the size of the picture itself, not that of the element on the page.
   */
  readonly videoDimensionsChanged = output<VideoDimensions>();

  protected readonly icons = { ShareScreen_Fill, Spotlight_Fill };
  protected readonly name = computed(() => this.participant().name || 'Unknown');
  protected readonly isVideoPaused = computed(() => this.participant().pausedTracks.includes('screenShare'));

  /**
   * Required, so the template has to hold the video element at all times; reading this without one
   * throws.
   */
  private readonly video = viewChild.required<ElementRef<HTMLVideoElement>>('video');
  /**
   * Passes on only a changed id. The effect reads this and isSharing instead of the participant,
   * so that an update of, say, the audio level doesn't bind the video again.
   */
  private readonly sessionId = computed(() => this.participant().sessionId);
  private readonly isSharing = computed(() => this.participant().publishedTracks.includes('screenShare'));

  constructor() {
    effect((onCleanup) => {
      const video = this.video().nativeElement;
      const call = this.call();
      const sessionId = this.sessionId();
      // Every return here comes after the cleanup of the previous run, so a pause or the end of
      // sharing also releases the track.
      if (!call || !this.isSharing() || this.isReceivePaused()) {
        return;
      }
      let unbind: (() => void) | undefined;
      // The pane may still be opening. The observer also reports the size that the element has already.
      const observer = new ResizeObserver(() => {
        // An element without a size stays watched until it gets one. Then the observer stops
        // before binding, so later changes of size don't bind a second time.
        if (video.clientWidth && video.clientHeight) {
          observer.disconnect();
          unbind = call.bindVideoElement(video, sessionId, 'screenShareTrack');
        }
      });
      observer.observe(video);
      // Runs before the next run of the effect and when the tile is destroyed. If the element
      // never got a size, there is nothing to unbind and only the observer ends.
      onCleanup(() => {
        observer.disconnect();
        unbind?.();
      });
    });
  }

  /**
   * The measures are 0 until the browser knows the picture, and such a size isn't passed on. Tiles
   * in the grid report nothing.
   */
  protected reportDimensions({ videoWidth: width, videoHeight: height }: HTMLVideoElement): void {
    if (this.mode() === 'spotlight' && width && height) {
      this.videoDimensionsChanged.emit({ width, height });
    }
  }
}
