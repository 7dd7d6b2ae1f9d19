import { CdkMenu, CdkMenuTrigger } from '@angular/cdk/menu';
import { Component, computed, inject, signal } from '@angular/core';

import { CurrentCallMenuComponent } from '@client/calls/controls/current-call-menu.component';
import { CallPresenceChange } from '@client/calls/events/call-bus-events';
import { CallParticipant } from '@client/calls/port/call-port';
import { FakeCall, fakeParticipant } from '@client/calls/testing/fake-call';
import { CallLayoutMode } from '@client/calls/view/call-layout-mode';
import { CallTheme } from '@client/calls/view/call-theme';
import { CallComponent } from '@client/calls/view/call.component';
import { ServiceBus } from '@client/core/bus/service-bus';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { EmojiPanelHostComponent } from '@client/ui-kit/emoji/panel/emoji-panel-host.component';
import { CallReaction, CallTrack } from '@common/calls/call-relay';

const NAMES = [
  'Ann Keller',
  'Mara Okafor',
  'Ben Sato',
  'Wilhelmina Theodora van der Westhuizen-Papadopoulou',
  'Lars Winther',
  'Noor Haddad',
  'Kofi Mensah',
  'Ida Lind',
  'Tomasz Zieliński',
  'Grace Liu',
  'Omar Rahimi',
  'Júlia Costa',
  'Pavel Novák',
  'Zoe Martin',
];

/**
 * The screen of a call with drawn people. The address chooses what it begins with:
 * `?people=12&width=460&height=700&layout=compact&sharing=1&cameras=0&paused&alone&reconnecting&color=blue`.
 */
@Component({
  selector: 'app-call-page',
  imports: [
    ButtonComponent,
    CallComponent,
    CdkMenu,
    CdkMenuTrigger,
    CurrentCallMenuComponent,
    EmojiPanelHostComponent,
  ],
  templateUrl: './call.page.html',
  styleUrl: './call.page.scss',
})
export class CallPage {
  private readonly bus = inject(ServiceBus);
  private readonly options = new URLSearchParams(location.search);

  protected readonly call = new FakeCall(this.options.has('reconnecting') ? 'reconnecting' : 'joined');
  protected readonly width = this.option('width', 1280);
  protected readonly height = this.option('height', 720);
  protected readonly color = (this.options.get('color') ?? 'default') as CallTheme;

  protected readonly layout = signal((this.options.get('layout') ?? 'auto') as CallLayoutMode);
  protected readonly isAlone = signal(this.options.has('alone'));
  protected readonly isHandRaised = signal(false);
  protected readonly participants = signal<readonly CallParticipant[]>(
    NAMES.slice(0, this.option('people', 7)).map((name, index) => this.begin(name, index)),
  );
  protected readonly local = computed(() => this.participants().find((one) => one.isLocalParticipant));
  private readonly others = computed(() => this.participants().filter((one) => !one.isLocalParticipant));

  /** Session ids; who has spoken last comes last. */
  private readonly speakers = signal<readonly string[]>([]);
  protected readonly speakerOrder = computed(() =>
    Object.fromEntries(this.speakers().map((id, rank) => [id, rank])),
  );
  protected readonly activeSpeaker = computed(() => {
    const latest = this.speakers().at(-1);
    return this.others().find(({ sessionId }) => sessionId === latest) ?? this.others()[0];
  });

  protected readonly pinnedShare = signal<string | undefined>(undefined);
  private readonly sharers = computed(() =>
    this.participants().filter(({ publishedTracks }) => publishedTracks.includes('screenShare')),
  );
  protected readonly primarySharer = computed(() => {
    const pinned = this.pinnedShare();
    return this.sharers().find(({ sessionId }) => sessionId === pinned) ?? this.sharers()[0];
  });
  protected readonly otherSharers = computed(() =>
    this.sharers().filter((sharer) => sharer !== this.primarySharer()),
  );

  protected nextSpeaker(): void {
    const now = this.others().findIndex(({ isSpeaking }) => isSpeaking);
    const next = this.others()[(now + 1) % this.others().length]?.sessionId ?? '';
    this.speakers.update((speakers) => [...speakers.filter((id) => id !== next), next]);
    this.change(
      ({ isSpeaking, sessionId }) => isSpeaking || sessionId === next,
      ({ sessionId }) => ({ isSpeaking: sessionId === next, audioLevel: sessionId === next ? 0.2 : 0 }),
    );
  }

  protected has(track: CallTrack): boolean {
    return this.local()?.publishedTracks.includes(track) ?? false;
  }

  protected toggleTrack(track: CallTrack, userId = this.local()?.userId): void {
    this.change(
      (one) => one.userId === userId,
      ({ publishedTracks }) => ({
        publishedTracks: publishedTracks.includes(track)
          ? publishedTracks.filter((other) => other !== track)
          : [...publishedTracks, track],
      }),
    );
  }

  protected react(emojiCode: string, from = this.local()): void {
    this.bus.publish('ReceiveReaction', this.showReaction('emoji', emojiCode, from));
  }

  protected raiseHand(from = this.local()): void {
    this.isHandRaised.update((isRaised) => !isRaised);
    if (this.isHandRaised()) {
      this.bus.publish('ReceiveRaiseHand', this.showReaction('raise-hand', ':raised_hand:', from));
    } else {
      this.bus.publish('ReceiveLowerHand', from?.userId ?? '');
    }
  }

  protected comeOrGo(kind: CallPresenceChange['kind']): void {
    const name = NAMES[this.participants().length - (kind === 'Joined' ? 0 : 1)];
    if (name) {
      this.participants.update((all) =>
        kind === 'Joined' ? [...all, fakeParticipant(name)] : all.slice(0, -1),
      );
      this.bus.publish('ReceivePresenceChange', { userId: name, name, kind });
    }
  }

  protected resetReaction(id: string): void {
    this.change(
      ({ sessionId }) => sessionId === id,
      () => ({ reaction: undefined }),
    );
  }

  protected setPin(id: string, isPinned: boolean): void {
    this.change(
      ({ sessionId }) => sessionId === id,
      () => ({ pin: isPinned ? { isLocalPin: true, pinnedAt: 1 } : undefined }),
    );
  }

  private showReaction(type: CallReaction['type'], emojiCode: string, from = this.local()) {
    const id = String(performance.now());
    const reaction = { type, emoji_code: emojiCode, custom: { reaction_id: id } };
    this.change(
      (one) => one.sessionId === from?.sessionId,
      () => ({ reaction }),
    );
    return { id, emojiCode, userId: from?.userId ?? '' };
  }

  private change(
    isMeant: (participant: CallParticipant) => boolean,
    changes: (participant: CallParticipant) => Partial<CallParticipant>,
  ): void {
    this.participants.update((all) => all.map((one) => (isMeant(one) ? { ...one, ...changes(one) } : one)));
  }

  private begin(name: string, index: number): CallParticipant {
    const tracks: Record<CallTrack, boolean> = {
      audio: index % 3 !== 2,
      video: index % 4 !== 3 && this.option('cameras', 1) > 0,
      screenShare: index > 0 && index <= this.option('sharing', 0),
    };
    return fakeParticipant(name, {
      isLocalParticipant: index === 0,
      publishedTracks: (Object.keys(tracks) as CallTrack[]).filter((track) => tracks[track]),
      pausedTracks: this.options.has('paused') && index === 1 ? ['video', 'screenShare'] : [],
      custom: { avatarColor: 1 + (index % 8), isVisitor: index === 4 },
    });
  }

  private option(name: string, otherwise: number): number {
    return Number(this.options.get(name) ?? otherwise);
  }
}
