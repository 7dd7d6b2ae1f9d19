/*
 * Samples the call on two timers and writes the results into the roster. The fast one measures the
 * voices and passes their levels to Speakers, which decides who speaks and who is in front; the
 * slow one compares the figures of each connection with its previous reading. Both ask for the
 * media anew each time, since the call may replace it. State is kept by session id until forget()
 * drops it, and stop() ends both timers for good.
 */
import {
  BehaviorSubject,
  Observable,
  Subscription,
  combineLatest,
  distinctUntilChanged,
  interval,
  map,
} from 'rxjs';

import { CallParticipant } from '../../port/call-port';
import { CallMedia } from '../call-media';
import { IncomingPictures } from '../peers/incoming-pictures';
import { Roster } from '../roster';
import { LinkWatch } from './link-watch';
import { Speakers } from './speakers';
import { VoiceLevels } from './voice-levels';

const VOICE_MS = 200;
const LINK_MS = 3000;
/**
 * Ordered from best to worst, because readLinks() takes the first one that occurs.
 */
const BEST_FIRST: readonly CallParticipant['connectionQuality'][] = ['excellent', 'good', 'poor'];

/** Keeps in the roster who speaks how loudly, and how well each connection does. */
export class CallWatch {
  private readonly speakers = new Speakers();
  /**
   * Each watch holds the previous reading of its connection, so it has to outlive a single round.
   */
  private readonly links = new Map<string, LinkWatch>();
  private readonly dominantId = new BehaviorSubject<string | undefined>(undefined);
  private readonly running = new Subscription();
  private levels: VoiceLevels | undefined;

  readonly dominantSpeaker$: Observable<CallParticipant | undefined>;

  constructor(
    private readonly roster: Roster,
    private readonly media: () => CallMedia,
    private readonly pictures: IncomingPictures,
  ) {
    // Looks the id up in the roster, so a dominant speaker who has left turns into undefined.
    // Comparing by id keeps the frequent changes of level from emitting again; the participant is
    // therefore as it was when the id changed.
    this.dominantSpeaker$ = combineLatest([this.dominantId, roster.participants$]).pipe(
      map(([id, participants]) => participants.find(({ sessionId }) => sessionId === id)),
      distinctUntilChanged((a, b) => a?.sessionId === b?.sessionId),
    );
  }

  start(ownId: string, microphone$: Observable<MediaStreamTrack | undefined>): void {
    let ownTrack: MediaStreamTrack | undefined;
    this.running.add(microphone$.subscribe((track) => (ownTrack = track)));
    this.running.add(interval(VOICE_MS).subscribe(() => this.hear(ownId, ownTrack)));
    this.running.add(interval(LINK_MS).subscribe(() => void this.readLinks(ownId)));
  }

  /**
   * An unsubscribed Subscription ends whatever is added to it later, so start() can't set the
   * watch going again.
   */
  stop(): void {
    this.running.unsubscribe();
    this.levels?.close();
    this.levels = undefined;
  }

  forget(sessionId: string): void {
    this.speakers.forget(sessionId);
    this.levels?.forget(sessionId);
    this.links.delete(sessionId);
  }

  private hear(ownId: string, ownTrack: MediaStreamTrack | undefined): void {
    // Made only now, since it takes time which the first connections need.
    const levels = (this.levels ??= new VoiceLevels());
    const heard = new Map<string, number>();
    for (const { sessionId, publishedTracks } of this.roster.all) {
      const track = sessionId === ownId ? ownTrack : this.media().get(sessionId)?.incoming('audio');
      // Someone without published audio counts as 0 and is not left out, since Speakers lets the
      // loudness fade only for ids it is given.
      heard.set(sessionId, publishedTracks.includes('audio') ? levels.read(sessionId, track) : 0);
    }
    this.roster.change(this.speakers.hear(heard, performance.now()));
    if (this.speakers.dominant !== this.dominantId.value) {
      this.dominantId.next(this.speakers.dominant);
    }
  }

  /**
   * Reads the connections side by side and changes the roster once, when the last reading is
   * there.
   */
  private async readLinks(ownId: string): Promise<void> {
    const changes = new Map<string, Partial<CallParticipant>>();
    await Promise.all(
      this.roster.all.map(async (participant) => {
        const { sessionId } = participant;
        const link = this.media().get(sessionId);
        // Participants without incoming media, such as those not yet connected, keep the quality
        // they had.
        if (link) {
          const watch = this.links.get(sessionId) ?? new LinkWatch();
          this.links.set(sessionId, watch);
          const isWanted = (track: 'video' | 'screenShare') => this.pictures.wants(sessionId, track);
          changes.set(sessionId, await watch.read(link, participant, isWanted));
        }
      }),
    );
    // If only some connections are bad, the fault lies with the others.
    const qualities = [...changes.values()].map(({ connectionQuality }) => connectionQuality);
    // The own quality is the best one among the others: 'poor' and 'good' give 'good', and with
    // nobody connected it is 'unknown'.
    const connectionQuality = BEST_FIRST.find((quality) => qualities.includes(quality)) ?? 'unknown';
    this.roster.change(changes.set(ownId, { connectionQuality }));
  }
}
