/*
 * Loads the parts of a connection that its own record doesn't hold and files them under its id in
 * the shared orgs state. Proposals, members and users have one keyed loader each, while the log
 * has a paged loader per connection, made on first use. What they read ends in change, which
 * patches the state of that one connection. Events use addActivity and decide to bring in single
 * changes without reading whole lists again.
 */
import { Injector, inject, runInInjectionContext, untracked } from '@angular/core';
import { SignalState, patchState } from '@ngrx/signals';

import { ConnectionsApi } from '@client/core/api/admin/connections-api';
import { withEntities, withMerged, withReplaced } from '@client/core/facade/collection-state';
import { Generation } from '@client/core/facade/generation';
import { LoadStatus, Loader } from '@client/core/facade/loader';
import { PagedLoader } from '@client/core/facade/paged-loader';
import { isConflict } from '@client/core/http/http-errors';
import {
  ExternalConnectionActivity,
  ExternalConnectionAmendment,
  ExternalConnectionAmendmentStatus,
  ExternalConnectionMembership,
  ExternalOrgUser,
} from '@common/protocol/connection-records';

import { OrgsState } from '../orgs-state';
import { ExternalConnectionState, initialConnectionState, withConnectionState } from './connection-state';

const PAGE_SIZE = 20;

interface LogPage {
  readonly number: number;
  readonly entries: readonly ExternalConnectionActivity[];
}

/** Nobody takes part in a connection that has ended while its people were being read. */
async function noneAfterEnd<Person>(people: Promise<readonly Person[]>): Promise<readonly Person[]> {
  try {
    return await people;
  } catch (error) {
    // Just a conflict stands for the end of the connection. Other errors go on to the loader, so a
    // failed request isn't mistaken for an empty list.
    if (isConflict(error)) {
      return [];
    }
    throw error;
  }
}

/** Reads what belongs to single connections: proposals, people and the log. */
export class ConnectionDetails {
  private readonly api = inject(ConnectionsApi);
  private readonly injector = inject(Injector);
  /**
   * One loader per connection, kept for the life of this object, so that a reopened log goes on
   * with the pages it has.
   */
  private readonly logs = new Map<string, PagedLoader<LogPage, number>>();

  readonly amendments: Loader<string, readonly ExternalConnectionAmendment[]>;
  readonly members: Loader<string, readonly ExternalConnectionMembership[]>;
  readonly users: Loader<string, readonly ExternalOrgUser[]>;

  constructor(
    private readonly state: SignalState<OrgsState>,
    private readonly generation: Generation,
  ) {
    // Unlike the two below, this gives no failure text and lets a conflict through as an error.
    this.amendments = this.ofEach(
      (id) => this.api.getExternalConnectionAmendments(id),
      (list, { amendments }) => ({ amendments: withEntities(amendments, list) }),
    );
    this.members = this.ofEach(
      (id) => noneAfterEnd(this.api.getExternalConnectionMemberships(id)),
      (list, { externalMembers }) => ({ externalMembers: withEntities(externalMembers, list) }),
      'Failed to load external connection memberships',
    );
    this.users = this.ofEach(
      (id) => noneAfterEnd(this.api.getExternalConnectionUsers(id)),
      (list, { externalUsers }) => ({ externalUsers: withEntities(externalUsers, list) }),
      'Failed to load external connection users',
    );
  }

  of(id: string): ExternalConnectionState {
    // Connections of which nothing has been read share one initial state, so callers needn't check
    // for a missing entry.
    return this.state.externalConnectionStates().get(id) ?? initialConnectionState;
  }

  /** How far the people of a connection are: those who take part, and everybody who could. */
  peopleStatus(id: string): LoadStatus {
    // The members' status counts until they are there, then the users' status takes over. The
    // whole is there once both are.
    const members = this.members.firstStatus(id);
    return members === 'there' ? this.users.firstStatus(id) : members;
  }

  /** The log of a connection, newest entries first. */
  logOf(id: string): PagedLoader<LogPage, number> {
    let log = this.logs.get(id);
    if (!log) {
      // Made in the stored injector's context, as logOf may be called long after construction.
      // Untracked, so that a computed or effect that asks for a log doesn't come to depend on
      // signals read while it is built.
      log = untracked(() => runInInjectionContext(this.injector, () => this.newLog(id)));
      this.logs.set(id, log);
    }
    return log;
  }

  /** Adds an entry that somebody has just caused, if the log has been opened. */
  async addActivity(id: string, activityId: string): Promise<void> {
    const log = this.logOf(id);
    // A log that nobody has opened needs no single entry, since its first page will be read when
    // it is.
    if (untracked(log.status) === 'not asked') {
      return;
    }
    log.changed();
    // Taken before the request, so that an answer that arrives after the generation has moved on
    // is thrown away instead of being written to the wrong state.
    const belongs = this.generation.ofCommand();
    const entry = await this.api.getExternalConnectionActivityById(id, activityId);
    if (belongs()) {
      this.change(id, ({ activities }) => ({ activities: withMerged(activities, [entry]) }));
    }
  }

  /** Says what has become of a proposal, and whether it was known. */
  decide(id: string, amendmentId: string, amendmentStatus: ExternalConnectionAmendmentStatus): boolean {
    // Looked up before the state is changed. Callers use the answer to decide whether to alert
    // anybody.
    const isKnown = untracked(() => this.of(id).amendments.entityMap.has(amendmentId));
    this.amendments.changed(id);
    if (isKnown) {
      this.change(id, ({ amendments }) => ({
        amendments: withReplaced(amendments, amendmentId, (amendment) => ({ ...amendment, amendmentStatus })),
      }));
    }
    return isKnown;
  }

  private ofEach<Answer>(
    read: (id: string) => Promise<Answer>,
    write: (answer: Answer, state: ExternalConnectionState) => Partial<ExternalConnectionState>,
    failure?: string,
  ): Loader<string, Answer> {
    return new Loader(
      {
        // The loader passes its keys as a list, and the connection's id is the first of them.
        read: ([id = '']) => read(id),
        write: (answer, [id = '']) => this.change(id, (state) => write(answer, state)),
        failure,
        mostKeys: 1,
      },
      this.generation,
    );
  }

  private newLog(id: string): PagedLoader<LogPage, number> {
    return new PagedLoader(
      {
        // Pages count from 1 and the service wants an offset: page 1 starts at 0, page 3 at 40.
        read: async (number = 1): Promise<LogPage> => ({
          number,
          entries: await this.api.getExternalConnectionActivity(id, PAGE_SIZE, (number - 1) * PAGE_SIZE),
        }),
        // A short page is the last one. With exactly 40 entries, page 2 is full, so page 3 is read
        // too and ends the log by being empty.
        nextOf: ({ number, entries }) => (entries.length < PAGE_SIZE ? undefined : number + 1),
        // The first page replaces what is held, so a reload starts afresh. Later pages are added
        // to it.
        write: ({ entries }, isFirst) =>
          this.change(id, ({ activities }) => ({
            activities: isFirst ? withEntities(activities, entries) : withMerged(activities, entries),
          })),
        failure: 'Failed to load external connection activities',
        isShown: () => true,
      },
      this.generation,
    );
  }

  private change(
    id: string,
    change: (state: ExternalConnectionState) => Partial<ExternalConnectionState>,
  ): void {
    patchState(this.state, ({ externalConnectionStates }) => ({
      externalConnectionStates: withConnectionState(externalConnectionStates, id, change),
    }));
  }
}
