import { ErrorHandler, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { Observable, Subject, filter, map } from 'rxjs';

import { ServerEvent, ServerEventOf, ServerEventType } from '@common/protocol/server-event';

import '../bus/core-bus-events';
import { ServiceBus } from '../bus/service-bus';
import { Identity } from '../session/identity';

/** `uuid` is the event's own id. */
type Handle<Event> = (event: Event, uuid?: string) => unknown;

interface Heard {
  readonly event: ServerEvent;
  readonly uuid?: string;
}

/** What a part of the client does with the events that concern it. */
export type ServerEventHandlers = {
  readonly [Type in ServerEventType]?: Handle<ServerEventOf<Type>>;
};

/**
 * What the service tells, by type. A handler that fails doesn't keep the others from running.
 *
 *     inject(ServerEvents).on({
 *       UserGroupDeleted: ({ groupId }) => patchState(this.state, (state) => withoutGroup(state, groupId)),
 *     });
 */
@Service()
export class ServerEvents {
  private readonly errors = inject(ErrorHandler);
  private readonly events = new Subject<Heard>();

  constructor() {
    inject(ServiceBus)
      .on('MessageReceived')
      .pipe(takeUntilDestroyed())
      // Some events become records of a store as they are, so they don't keep their own id.
      .subscribe(({ uuid, ...event }) => this.events.next({ event, uuid } as Heard));
  }

  /** Listens until the caller is destroyed. Use it in a constructor. */
  on(handlers: ServerEventHandlers): void {
    this.listen(({ type }) => handlers[type]);
  }

  /** Like `on`, without the events of the person's other orgs. */
  onHere(handlers: ServerEventHandlers): void {
    const { orgId: currentOrgId } = inject(Identity);
    this.listen((event) => {
      const orgId = 'orgId' in event ? event.orgId : undefined;
      const here = currentOrgId();
      return orgId && here && orgId !== here ? undefined : handlers[event.type];
    });
  }

  /** Hears all events, for whoever sorts them itself. */
  onEach(handle: Handle<ServerEvent>): void {
    this.listen(() => handle);
  }

  /** For whoever waits for events or counts them. Ends only with its subscriber. */
  of<Type extends ServerEventType>(...types: readonly Type[]): Observable<ServerEventOf<Type>> {
    return this.events.pipe(
      map(({ event }) => event),
      filter((event): event is ServerEventOf<Type> =>
        (types as readonly ServerEventType[]).includes(event.type),
      ),
    );
  }

  private listen(handlerOf: (event: ServerEvent) => Handle<never> | undefined): void {
    this.events.pipe(takeUntilDestroyed()).subscribe(({ event, uuid }) => {
      const handle = handlerOf(event) as Handle<ServerEvent> | undefined;
      if (handle) {
        void this.run(() => handle(event, uuid));
      }
    });
  }

  private async run(handle: () => unknown): Promise<void> {
    try {
      await handle();
    } catch (error) {
      this.errors.handleError(error);
    }
  }
}
