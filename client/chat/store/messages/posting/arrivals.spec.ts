import { ChatMessage } from '@common/protocol/chat-records';

import { SentMessage, missingOf } from './arrivals';

const body = (text: string) => [{ type: 'TextMessageBlock' as const, text }];
const sent = (text: string, after = '2'): SentMessage => ({ userId: 'ann', body: body(text), after });
const there = (text: string, createdDateTime: string, userId = 'ann') =>
  ({ id: createdDateTime, chatId: 'c', userId, createdDateTime, body: body(text) }) as ChatMessage;

it.each<[string, SentMessage[], ChatMessage[], number]>([
  ['one that is there', [sent('ok')], [there('ok', '3')], 0],
  ['an older one with the same words', [sent('ok')], [there('ok', '2')], 1],
  ["somebody else's", [sent('ok')], [there('ok', '3', 'ben')], 1],
  ['other words', [sent('ok')], [there('okay', '3')], 1],
  ['one for two', [sent('ok'), sent('ok')], [there('ok', '3')], 1],
  ['two for two, the newest first', [sent('ok'), sent('ok', '3')], [there('ok', '4'), there('ok', '3')], 0],
])('counts each message for one that was sent: %s', (_, all, messages, missing) => {
  expect(missingOf(all, messages)).toHaveLength(missing);
});
