import { ConversationRights, MessagePlace, messageAbilities } from './message-abilities';

const everything: ConversationRights = {
  canPost: true,
  canPostInChannel: true,
  canPostInThreads: true,
  canReact: true,
  canPin: true,
};
const inList: MessagePlace = {
  isThreadMessage: false,
  isParentChannelMessage: false,
  canDelete: true,
  standalone: false,
};
const inThread = { ...inList, isThreadMessage: true };
const onTop = { ...inThread, isParentChannelMessage: true };

const offered = (
  place: MessagePlace,
  rights: Partial<ConversationRights> = {},
  message: Parameters<typeof messageAbilities>[0] = { userId: 'me' },
  hasThread = false,
) =>
  Object.entries(
    messageAbilities(message, place, { ...everything, ...rights }, { currentUserId: 'me', hasThread }),
  )
    .filter(([, ability]) => ability)
    .map(([name, ability]) => (ability === true ? name : ability))
    .join(', ');

it.each([
  ['an own message', offered(inList), 'react, reply, Start Thread, edit, delete, Pin Message'],
  [
    'somebody’s pinned message with a thread',
    offered(inList, { canPostInThreads: false }, { userId: 'ben', pinnedByUserId: 'ann' }, true),
    'react, reply, View Thread, Unpin Message',
  ],
  [
    'a message in a thread where the person may not post',
    offered(inThread, { canPost: false, canPostInThreads: false }),
    'react, Pin Message',
  ],
  [
    'the parent on top of a thread follows the channel',
    offered(onTop, { canPostInThreads: false }),
    'react, reply, edit, delete, Pin Message, jump',
  ],
  [
    'the parent while its thread is being created',
    offered({ ...onTop, canDelete: false }),
    'react, reply, edit, Pin Message, jump',
  ],
  [
    'a message in a list of pins',
    offered({ ...inList, standalone: true }, { canReact: false }),
    'reply, Start Thread, edit, delete',
  ],
  ['a placeholder', offered(inList, {}, {}), 'react, reply, Start Thread, Pin Message'],
])('%s offers %s', (_, abilities, expected) => {
  expect(abilities).toBe(expected);
});
