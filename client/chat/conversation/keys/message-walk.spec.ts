import { ChatMessage } from '@common/protocol/chat-records';

import { messageAbove, messageBelow, ownMessageBefore } from './message-walk';

const messages = ['me 1', 'ann 2', 'me 3', 'ann 4'].map(
  (id) => ({ id, userId: id.split(' ')[0] }) as ChatMessage,
);

it('leads from the own newest message to the older ones, and then out of editing', () => {
  expect([undefined, 'me 3', 'me 1', 'gone'].map((id) => ownMessageBefore(messages, 'me', id))).toEqual([
    'me 3',
    'me 1',
    undefined,
    undefined,
  ]);
});

it('leads up to the oldest message and down to the composer', () => {
  expect([undefined, 'ann 4', 'me 1', 'gone'].map((id) => messageAbove(messages, id))).toEqual([
    'ann 4',
    'me 3',
    'me 1',
    'gone',
  ]);
  expect(['me 3', 'ann 4', 'gone'].map((id) => messageBelow(messages, id))).toEqual([
    'ann 4',
    undefined,
    undefined,
  ]);
  expect(messageAbove([], undefined)).toBeUndefined();
});
