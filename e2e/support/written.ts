import type { InternalChat } from '@common/protocol/chat-records';

import type { RunningService } from '../../service/service';
import { signInForTest } from '../../service/testing';
import { expect } from './fixtures';

const API = 'api/v1/orgs/[org]';

export async function write(service: RunningService, author: string, channelName: string, text: string) {
  const caller = await signInForTest(service, `${author}@northwind.example`);
  const chats = await caller.get<InternalChat[]>(`${API}/user/internalchats`);
  const chat = chats.find(({ name }) => name === channelName);
  const path = `${API}/spaces/${chat?.spaceId}/channels/${chat?.id}/messages`;
  const body = [{ type: 'TextMessageBlock', text }];
  expect((await caller.send('POST', path, { body })).ok).toBe(true);
}

export async function mention(service: RunningService, author: string, reader: string, channelName: string) {
  const { userId } = await signInForTest(service, `${reader}@northwind.example`);
  await write(service, author, channelName, `<@${userId}|you>, have you seen this?`);
}
