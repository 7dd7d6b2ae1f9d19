import { InternalChat } from '@common/protocol/chat-records';

import { givenBack } from '../../store/messages/posting/given-back';
import { ShownMessage } from '../../store/shown-records';
import { disabledInputMessage, typingText, unreadLabel } from './conversation-texts';
import { withFirstUnread } from './first-unread';

const message = (createdDateTime: string, vm?: ShownMessage['vm']) =>
  ({ id: createdDateTime, createdDateTime, body: [], chatId: 'c', vm }) as ShownMessage;

it('marks the first real message after the last read time', () => {
  const messages = [message('1'), message('2', { isEphemeral: true }), message('3'), message('4')];
  expect(withFirstUnread(messages, '1').map(({ vm }) => Boolean(vm?.isFirstUnread))).toEqual([
    false,
    false,
    true,
    false,
  ]);
  expect(withFirstUnread(messages, '4')).toBe(messages);
  expect(withFirstUnread(messages, undefined)).toBe(messages);
});

it('names who is typing', () => {
  const people = [{ firstName: 'Ann' }, { email: 'ben@x' }, { firstName: 'Mara' }];
  expect([0, 1, 2, 3].map((count) => typingText(people.slice(0, count)).join(''))).toEqual([
    '',
    'Ann is typing',
    'Ann and ben@x are typing',
    'Ann, ben@x, and Mara are typing',
  ]);
});

it('says why there is no composer', () => {
  const channel = (fields: Partial<InternalChat>) => ({ type: 'Public', ...fields }) as InternalChat;
  const admins = channel({ groupsThatCanPost: 'AdminsAndModerators' });
  const guests = channel({
    groupsThatCanPost: 'Everyone',
    groupsThatCanPostInThreads: 'EveryoneExceptGuests',
  });
  expect([
    disabledInputMessage(undefined),
    disabledInputMessage(admins),
    disabledInputMessage(admins, { isThread: true }),
    disabledInputMessage(guests, { isThread: true }),
    disabledInputMessage(guests),
    disabledInputMessage(channel({ type: 'Direct' }), { isAlone: true }),
    disabledInputMessage(channel({ type: 'Direct' }), { isClosedToVisitor: true }),
  ]).toEqual([
    '',
    'Only Owners, Admins, and Moderators can post in this channel.',
    'Only Owners, Admins, and Moderators can post in this thread.',
    'Guest users cannot post in this thread.',
    '',
    'Nobody else is left in this conversation.',
    "The connection between the organizations doesn't allow direct messages.",
  ]);
});

it('puts what could not be sent in front of what was typed since', () => {
  expect(givenBack('lost', 'new')).toBe('lost\n\nnew');
  expect(givenBack('lost', ' ')).toBe('lost');
  expect([unreadLabel('unknown'), unreadLabel(1), unreadLabel(2)]).toEqual([
    'Unread',
    '1 unread',
    '2 unreads',
  ]);
});
