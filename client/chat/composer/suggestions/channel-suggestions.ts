import { Channel } from '@client/ui-kit/icons/generated/Channel';
import { ChannelPrivate } from '@client/ui-kit/icons/generated/ChannelPrivate';
import { holdsWords, namedFirst, searchWords } from '@client/ui-kit/mentions/search-words';
import { ChatTypes } from '@common/protocol/chat-enums';
import { InternalChat } from '@common/protocol/chat-records';

import { SuggestionItem } from './mention-suggestions';
import { byLabel } from './suggestion-order';

export type MentionChannel = Pick<InternalChat, 'id' | 'name' | 'type' | 'channelColor'>;

export function searchChannels(channels: readonly MentionChannel[], query: string): SuggestionItem[] {
  const words = searchWords(query);
  const found = channels
    .filter(({ name }) => holdsWords(words, name))
    .map(({ id, name, type, channelColor }) => ({
      id,
      label: name,
      avatarColor: channelColor,
      svgIcon: type === ChatTypes.Private ? ChannelPrivate : Channel,
    }))
    .sort(byLabel);
  return namedFirst(found, words, ({ label }) => [label]);
}
