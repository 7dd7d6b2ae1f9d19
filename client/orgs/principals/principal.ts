import { UserGroup } from '@common/protocol/people-records';

import { OrgUser } from '../users/org-user';
import { personTexts } from '../users/person-fields';

/** A person or user group that has a permission. */
export type Principal =
  | {
      readonly kind: 'User';
      readonly id: string;
      readonly displayName: string;
      readonly searchedText: string;
      readonly user: OrgUser;
    }
  | {
      readonly kind: 'Group';
      readonly id: string;
      readonly displayName: string;
      readonly searchedText: string;
      readonly group: UserGroup;
    };

export const principalKey = ({ kind, id }: Pick<Principal, 'kind' | 'id'>) => `${kind}:${id}`;

export function userPrincipal(user: OrgUser): Principal {
  const { id, displayName, fullName, email } = user;
  return {
    kind: 'User',
    id,
    displayName: displayName || fullName || email || '',
    searchedText: personTexts(user).join(' '),
    user,
  };
}

export function groupPrincipal(group: UserGroup): Principal {
  const { id, name } = group;
  return { kind: 'Group', id, displayName: name, searchedText: name, group };
}

/**
 * The ids to store after the chips have changed. Stored ids without a chip are kept: those of people who have left,
 * and those of groups while groups are switched off.
 */
export function idsAfterChange(
  stored: readonly string[],
  kind: Principal['kind'],
  offered: ReadonlyMap<string, Principal>,
  chips: readonly Principal[],
): readonly string[] {
  return [
    ...stored.filter((id) => !offered.has(principalKey({ kind, id }))),
    ...chips.filter((chip) => chip.kind === kind).map(({ id }) => id),
  ];
}
