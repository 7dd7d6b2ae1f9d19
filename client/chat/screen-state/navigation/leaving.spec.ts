import { ChatMembership } from '@common/protocol/chat-records';

import { member, person } from '../../testing/chat-page';
import { leavingObstacle } from './leaving';

describe('who can leave a channel', () => {
  const owner = (id: string, fields: Partial<ChatMembership> = {}) =>
    member(id, { role: 'Owner', ...fields });
  const hasLeft = { endedDateTime: '2026-01-01T00:00:00.000Z' };
  const viaUserGroups = [{ id: 'g', name: 'Designers' }];

  it.each<[string, ChatMembership[], string | undefined]>([
    ['a member among others', [member('me'), owner('a')], undefined],
    ['one of two owners', [owner('me'), owner('a')], undefined],
    ['the only owner', [owner('me'), member('a')], 'Assign another owner'],
    ['the only owner after another one has left', [owner('me'), owner('a', hasLeft)], 'Assign another owner'],
    [
      'the only owner beside an app and an open invitation',
      [
        owner('me'),
        owner('a', { user: person('a', { userType: 'IntegrationBot' }) }),
        owner('b', { user: person('b', { status: 'invited' }) }),
      ],
      'Assign another owner',
    ],
    ['the last member', [member('me'), member('a', hasLeft)], 'Cannot remove last member'],
    ['an owner who came with a group', [owner('me', { viaUserGroups })], 'Cannot leave channel'],
  ])('%s', (_, memberships, obstacle) => {
    expect(leavingObstacle('channel', memberships, 'me')?.title).toBe(obstacle);
  });
});
