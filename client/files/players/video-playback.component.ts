/*
 * Plays a video and, with a sync key, shares one playback with other players. Presses, seeks and
 * time updates act on this player's element and are written to SyncFacade, but only while this
 * player owns the key. Effects carry the stored state back: a player that becomes the owner takes
 * over position, volume and mute and plays on if the video was playing, while the others pause. A
 * press without a video element sets a waiting flag and asks the parent for the file; the callback
 * at the end of the constructor starts it once the element is there.
 */
import {
  Component,
  ElementRef,
  computed,
  effect,
  inject,
  input,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Subject, throttleTime } from 'rxjs';

import { GuidUtils } from '@client/core/utils/guid-utils';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import {
  ExitFullScreen_Fill,
  FullScreen_Fill,
  IconComponent,
  Pause_Fill,
  Play_Fill,
  VolumeHigh_Fill,
  VolumeLow_Fill,
  VolumeMedium_Fill,
  VolumeOff_Fill,
} from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { Playback } from './playback';
import { PlaybackSliderComponent } from './playback-slider.component';
import { PointerWatch } from './pointer-watch';
import { PlaybackState, SyncFacade } from './sync.facade';

const POSITION_PAUSE_MS = 250;
const SAME_POSITION = 0.05;
/**
 * Width divided by height: 1000px by 300px gives 3.33 and counts as wide.
 */
const SUPER_WIDE = 2.5;

/**
 * Plays a video with its own controls, either in a message or in the previewer. Players with the same sync key
 * continue each other's playback.
 */
@Component({
  selector: 'halvio-video-playback',
  imports: [ButtonNameDirective, IconComponent, LoaderComponent, PlaybackSliderComponent],
  templateUrl: './video-playback.component.html',
  styleUrl: './video-playback.component.scss',
  host: {
    '[class.is-wide]': 'isSuperWide()',
    '[class.fills]': 'isFullScreen() || !allowInlinePlayback()',
    '[class.is-playing]': 'playback.isPlaying()',
    '[class.shows-controls]': 'showControls()',
    '[class.is-hovered]': 'pointer.isOver()',
    '[style.--video-width]': 'videoWidth()',
    '[style.--video-height]': 'videoHeight()',
    '[style.aspect-ratio]': 'aspectRatio()',
    '(click)': 'handleLoadVideo()',
  },
})
export class VideoPlaybackComponent {
  /** Object URL of the video; undefined until it is loaded. */
  readonly fullSrc = input.required<string | undefined>();
  readonly thumbSrc = input.required<string | undefined>();
  /** CSS lengths in pixels, or "unset". */
  readonly videoHeight = input.required<string>();
  readonly videoWidth = input.required<string>();
  /** 0 when the service doesn't know it. */
  readonly durationSeconds = input.required<number>();
  readonly displayMode = input<'inline' | 'full-screen'>('inline');
  readonly allowInlinePlayback = input(true);
  readonly syncKey = input<string>();
  /**
   * True after the video couldn't be loaded. The player then stops waiting, and the next press requests it
   * again.
   */
  readonly hasFailed = input(false);

  /** Asks the parent to load `fullSrc`. */
  readonly loadVideo = output();
  readonly toggleFullScreen = output<Event>();

  private readonly sync = inject(SyncFacade);
  private readonly instanceId = GuidUtils.createGuid();
  private readonly video = viewChild<ElementRef<HTMLVideoElement>>('video');
  private readonly element = computed(() => this.video()?.nativeElement);
  protected readonly playback = new Playback(this.video, this.durationSeconds);
  private readonly positions = new Subject<number>();
  protected readonly pointer = new PointerWatch(inject<ElementRef<HTMLElement>>(ElementRef).nativeElement);

  protected readonly muted = signal(false);
  protected readonly volume = signal(1);
  /**
   * The same signal under another name, not a copy. Setting it makes playOnceLoaded start the
   * video when its element appears.
   */
  private readonly autoPlayVideo = this.playback.isLoading;
  protected readonly isLoadingVideo = computed(() => this.autoPlayVideo() && !this.fullSrc());

  protected readonly isFullScreen = computed(() => this.displayMode() === 'full-screen');
  /**
   * "320px" and "180px" give 1.78. "unset" gives NaN, which leaves the aspect ratio null and
   * isSuperWide false.
   */
  private readonly ratio = computed(() => parseFloat(this.videoWidth()) / parseFloat(this.videoHeight()));
  protected readonly aspectRatio = computed(() =>
    this.ratio() && !this.isFullScreen() && this.allowInlinePlayback() ? this.ratio() : null,
  );
  protected readonly isSuperWide = computed(() => this.ratio() > SUPER_WIDE);
  protected readonly showControls = computed(
    () => this.pointer.isOver() && (!this.playback.isPlaying() || this.pointer.isMoving()),
  );
  protected readonly volumeIcon = computed(() => {
    const volume = this.volume();
    if (this.muted()) {
      return VolumeOff_Fill;
    }
    return volume >= 0.66 ? VolumeHigh_Fill : volume >= 0.33 ? VolumeMedium_Fill : VolumeLow_Fill;
  });
  protected readonly icons = { ExitFullScreen_Fill, FullScreen_Fill, Pause_Fill, Play_Fill };

  private readonly shared = computed(() => {
    const key = this.syncKey();
    return key
      ? { isOwner: this.sync.getActiveInstance(key)() === this.instanceId, state: this.sync.getState(key)() }
      : undefined;
  });
  /**
   * Undefined without a sync key, which is not the same as false. `shared` is a new object after
   * each stored position, so these two narrow values keep the effects below from running again
   * each time.
   */
  private readonly isActive = computed(() => this.shared()?.isOwner);
  private readonly shallPlay = computed(() => this.shared()?.state.isPlaying);

  constructor() {
    this.positions
      .pipe(
        throttleTime(POSITION_PAUSE_MS, undefined, { leading: true, trailing: true }),
        takeUntilDestroyed(),
      )
      .subscribe((currentTime) => this.writeSyncState({ currentTime }));

    // Untracked, because joining reads the list of players that it changes; tracked, the effect
    // would run again whenever another player joins or leaves.
    effect((onCleanup) => {
      const key = this.syncKey();
      const element = this.element();
      if (key && element) {
        untracked(() => this.sync[this.isFullScreen() ? 'claimActive' : 'joinWaiting'](key, this.instanceId));
        onCleanup(() => {
          // Paused here, since the previewer keeps the element on the page while it slides away.
          element.pause();
          // The next player continues from this position.
          this.writeSyncState({ currentTime: element.currentTime });
          // Comes last, because writeSyncState drops whatever a player writes after it has lost
          // the key.
          this.sync.releaseActive(key, this.instanceId);
        });
      }
    });
    effect(() => {
      const element = this.element();
      const isActive = this.isActive();
      if (element && isActive) {
        // Untracked, or each stored position would run this again and apply the state anew.
        untracked(() => this.applyStoredState(element));
      } else if (isActive === false) {
        // Compared with false, so that a player without a sync key isn't paused here.
        element?.pause();
      }
    });
    // The video element's own events never write the shared state. So a video that pauses because another player
    // takes over still counts as playing, and goes on there.
    effect(() => {
      if (this.isActive() && !this.shallPlay()) {
        this.element()?.pause();
      }
    });
    // Goes through togglePlay, so that a start after loading also claims the key and is stored as
    // playing.
    this.playback.playOnceLoaded(this.hasFailed, () => this.togglePlay());
  }

  protected togglePlay(event?: Event): void {
    // The click would otherwise reach the host, whose handler toggles again and undoes this.
    event?.stopPropagation();
    const element = this.element();
    if (!element) {
      this.handleLoadVideo();
      return;
    }
    // Read before the start, since play() makes `paused` false at once.
    const starts = element.paused;
    if (starts) {
      // Must come before the write below, which is ignored unless this player owns the key.
      this.takeOver(element);
      void this.playback.start(element);
    } else {
      element.pause();
    }
    this.writeSyncState({ isPlaying: starts });
  }

  protected handleLoadVideo(): void {
    if (!this.allowInlinePlayback()) {
      return;
    }
    if (this.fullSrc()) {
      this.togglePlay();
    } else if (!this.autoPlayVideo()) {
      // Also keeps further presses from requesting the file twice. A failure clears it, so the
      // next press asks again.
      this.autoPlayVideo.set(true);
      this.loadVideo.emit();
    }
  }

  protected seek(currentTime: number): void {
    this.playback.seek(currentTime);
    this.writeSyncState({ currentTime });
  }

  protected handleTimeUpdate({ currentTime }: HTMLVideoElement): void {
    this.playback.currentTime.set(currentTime);
    // The slider follows each event, but the shared position is stored at most once in 250 ms,
    // with the last one of a burst included.
    this.positions.next(currentTime);
  }

  protected videoEnded(): void {
    this.playback.rewind();
    // Stored as paused at 0, so that the next owner doesn't start the film over by itself.
    this.writeSyncState({ currentTime: 0, isPlaying: false });
  }

  protected toggleMute(event: Event): void {
    event.stopPropagation();
    this.muted.update((muted) => !muted);
    this.writeSyncState({ muted: this.muted() });
  }

  protected setVolume(volume: number): void {
    this.volume.set(volume);
    this.writeSyncState({ volume });
  }

  protected handleToggleFullScreen(event: Event): void {
    event.stopPropagation();
    // The stored state still says playing, so a player that claims the key goes on from here. The
    // waiting flag isn't set, so loading the file doesn't start this one.
    this.element()?.pause();
    this.loadVideo.emit();
    this.toggleFullScreen.emit(event);
  }

  /** Claims the playback if another player of the same video owns it. */
  private takeOver(element: HTMLVideoElement): void {
    const key = this.syncKey();
    if (key && !this.isActive()) {
      this.sync.claimActive(key, this.instanceId);
      // Applied at once, not left to the effect, so that the start that follows begins at the
      // shared position: a player at 0 first moves to 12 if the other one stopped there.
      this.applyStoredState(element);
    }
  }

  private applyStoredState(element: HTMLVideoElement): void {
    const { state } = this.shared() ?? {};
    if (!state) {
      return;
    }
    this.volume.set(state.volume);
    this.muted.set(state.muted);
    this.playback.currentTime.set(state.currentTime);
    // Spares a seek for a tiny difference: 12.03 against 12 stays, 11.9 is moved.
    if (Math.abs(element.currentTime - state.currentTime) > SAME_POSITION) {
      element.currentTime = state.currentTime;
    }
    if (state.isPlaying && element.paused) {
      void this.playback.start(element);
    }
  }

  private writeSyncState(patch: Partial<PlaybackState>): void {
    const key = this.syncKey();
    // A waiting player's own time updates and pauses end here and can't overwrite the owner's
    // state.
    if (key && this.isActive()) {
      this.sync.patchPlayback(key, patch);
    }
  }
}
