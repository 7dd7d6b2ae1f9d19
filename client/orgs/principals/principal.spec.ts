import { UserGroup } from '@common/protocol/people-records';

import { OrgUser } from '../users/org-user';
import { groupPrincipal, idsAfterChange, principalKey, userPrincipal } from './principal';

it('keeps stored people and groups that cannot be shown as chips', () => {
  const [ann, ben] = ['ann', 'ben'].map((id) => userPrincipal({ id } as OrgUser));
  const designers = groupPrincipal({ id: 'designers', name: 'Designers' } as UserGroup);
  const offered = new Map([ann, ben].flatMap((one) => (one ? [[principalKey(one), one] as const] : [])));
  const chips = [ben, ann, designers].flatMap((one) => one ?? []);
  expect(idsAfterChange(['gone', 'ann'], 'User', offered, chips)).toEqual(['gone', 'ben', 'ann']);
  expect(idsAfterChange(['hidden'], 'Group', offered, [])).toEqual(['hidden']);
});
