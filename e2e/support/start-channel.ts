import type { ChatMessage } from '@common/protocol/chat-records';

import { RunningService } from '../../service/service';
import { TestCaller, signInForTest } from '../../service/testing';

const ORG = 'api/v1/orgs/[org]';

const idOf = (answer: Response) => answer.headers.get('Location')?.split('/').at(-1) ?? '';

let count = 0;

/** Creates a channel in a new space, for Ann, Ben and the others given. */
export async function startChannel(service: RunningService, otherUserIds: readonly string[] = []) {
  const ann = await signInForTest(service, 'ann@northwind.example');
  const ben = await signInForTest(service, 'ben@northwind.example');
  const userIds = [ben.userId, ...otherUserIds];
  const name = `messages-${++count}`;
  const spaceId = idOf(await ann.send('POST', `${ORG}/spaces`, { name }));
  await ann.send('POST', `${ORG}/spaces/${spaceId}/memberships`, { userIdsToAdd: userIds });
  const path = `${ORG}/spaces/${spaceId}/channels`;
  const id = idOf(await ann.send('POST', path, { type: 'Private', name, memberUserIds: userIds }));
  const messages = `${path}/${id}/messages`;
  const say = (person: TestCaller, text: string, fields: object = {}) =>
    person.send('POST', messages, { body: [{ type: 'TextMessageBlock', text }], ...fields });
  const newest = async () => (await ann.get<ChatMessage[]>(messages))[0];
  return { id, spaceId, name, ann, ben, messages, say, newest };
}
