/*
 * Collects call events from the bus into three timed collections and shows a notice for each that
 * isn't empty. The collections are keyed by user id, so a repeated event doesn't list a person
 * twice. Computed lists put them in the order in which the child components expect them, with the
 * person to be named first. Reconnecting is separate: it comes in as an input and has no time
 * limit here.
 */
import { Component, DestroyRef, computed, inject, input } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { ServiceBus } from '@client/core/bus/service-bus';

import { CallPresenceChange } from '../../events/call-bus-events';
import { CallParticipant } from '../../port/call-port';
import { CallPresenceComponent } from './call-presence.component';
import { CallRaisedHandComponent } from './call-raised-hand.component';
import { CallReconnectingComponent } from './call-reconnecting.component';
import { TimedEntries } from './timed-entries';

const NOTICE_MS = 15_000;

/** What happens in the call, at its edge: who has just come, left or raised a hand, and that the connection is gone. */
@Component({
  selector: 'halvio-call-notices',
  imports: [CallPresenceComponent, CallRaisedHandComponent, CallReconnectingComponent],
  template: `
    @if (isReconnecting()) {
      <halvio-call-reconnecting animate.enter="appear" animate.leave="disappear" />
    }
    @if (leftEntries().length) {
      <halvio-call-presence
        kind="Left"
        animate.enter="appear"
        animate.leave="disappear"
        [entries]="leftEntries()"
      />
    }
    @if (joinedEntries().length) {
      <halvio-call-presence
        kind="Joined"
        animate.enter="appear"
        animate.leave="disappear"
        [entries]="joinedEntries()"
      />
    }
    @if (raisedHandEntries().length) {
      <halvio-call-raised-hand
        animate.enter="appear"
        animate.leave="disappear"
        [entries]="raisedHandEntries()"
      />
    }
  `,
  styleUrl: './call-notices.component.scss',
  host: { role: 'status' },
})
export class CallNoticesComponent {
  readonly participants = input.required<readonly CallParticipant[]>();
  readonly isReconnecting = input(false);

  private readonly raisedHands = new TimedEntries<{ readonly name: string }>(NOTICE_MS);
  private readonly joined = new TimedEntries<CallPresenceChange>(NOTICE_MS);
  private readonly left = new TimedEntries<CallPresenceChange>(NOTICE_MS);

  /** The people who have raised a hand, the earliest first. */
  protected readonly raisedHandEntries = computed(() => [...this.raisedHands.all().values()]);
  /** The people who have joined, the latest first. */
  protected readonly joinedEntries = computed(() => [...this.joined.all().values()].reverse());
  /**
   * Spreading makes a new array, so that reversing it leaves the order inside the collection
   * alone.
   */
  protected readonly leftEntries = computed(() => [...this.left.all().values()].reverse());

  constructor() {
    const bus = inject(ServiceBus);
    // takeUntilDestroyed finds the component through the injection context, so these subscriptions
    // have to be set up in the constructor.
    bus
      .on('ReceiveRaiseHand')
      .pipe(takeUntilDestroyed())
      .subscribe(({ userId }) => {
        // The name is looked up once, when the hand goes up; somebody who joins the list later
        // stays Unknown until the next raise. An empty name becomes Unknown too.
        const name = this.participants().find((one) => one.userId === userId)?.name || 'Unknown';
        this.raisedHands.add(userId, { name });
      });
    bus
      .on('ReceiveLowerHand')
      .pipe(takeUntilDestroyed())
      .subscribe((userId) => this.raisedHands.remove(userId));
    bus
      .on('ReceivePresenceChange')
      .pipe(takeUntilDestroyed())
      .subscribe((change) => this.addPresence(change));
    // Ending the subscriptions stops new entries but doesn't touch those already held, so they are
    // cleared here.
    inject(DestroyRef).onDestroy(() =>
      [this.raisedHands, this.joined, this.left].forEach((entries) => entries.clear()),
    );
  }

  /**
   * Keeps a person in at most one of the two presence lists: whoever leaves and returns within 15
   * seconds is shown only as joined. Leaving also takes the raised hand down, since this code
   * waits for no separate event to lower it.
   */
  private addPresence(change: CallPresenceChange): void {
    const { userId, kind } = change;
    if (kind === 'Joined') {
      this.left.remove(userId);
      this.joined.add(userId, change);
    } else {
      this.joined.remove(userId);
      this.raisedHands.remove(userId);
      this.left.add(userId, change);
    }
  }
}
