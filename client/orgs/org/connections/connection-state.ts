import {
  CollectionState,
  newCollection,
  withEntities,
  withMerged,
} from '@client/core/facade/collection-state';
import {
  ExternalConnectionActivity,
  ExternalConnectionAmendment,
  ExternalConnectionAmendmentStatus,
  ExternalConnectionInNeed,
  ExternalConnectionMembership,
  ExternalOrgUser,
} from '@common/protocol/connection-records';

/** What is known of one connection besides its record. */
export interface ExternalConnectionState {
  readonly activities: CollectionState<ExternalConnectionActivity>;
  readonly amendments: CollectionState<ExternalConnectionAmendment>;
  readonly externalMembers: CollectionState<ExternalConnectionMembership>;
  /** Everybody of the invited org. */
  readonly externalUsers: CollectionState<ExternalOrgUser>;
}

export type ConnectionStates = ReadonlyMap<string, ExternalConnectionState>;

export const initialConnectionState: ExternalConnectionState = {
  activities: newCollection(),
  amendments: newCollection(),
  externalMembers: newCollection(),
  externalUsers: newCollection(),
};

export function withConnectionState(
  states: ConnectionStates,
  id: string,
  change: (state: ExternalConnectionState) => Partial<ExternalConnectionState>,
): ConnectionStates {
  const state = states.get(id) ?? initialConnectionState;
  return new Map(states).set(id, { ...state, ...change(state) });
}

/**
 * Takes over the list of proposals that wait for the person. A former proposal of another org that isn't in it any more
 * has been decided or taken back.
 */
export function withOpenAmendments(
  states: ConnectionStates,
  inNeed: readonly ExternalConnectionInNeed[],
  ownOrgId: string | undefined,
): ConnectionStates {
  const open = new Map(inNeed.map(({ id, amendments = [] }) => [id, amendments]));
  const ids = new Set([...states.keys(), ...open.keys()]);
  return [...ids].reduce(
    (changed, id) =>
      withConnectionState(changed, id, ({ amendments }) => {
        const kept = amendments.entities.filter(
          ({ amendmentStatus, proposedByOrgId }) =>
            amendmentStatus !== ExternalConnectionAmendmentStatus.Proposed || proposedByOrgId === ownOrgId,
        );
        return { amendments: withMerged(withEntities(amendments, kept), open.get(id) ?? []) };
      }),
    states,
  );
}
