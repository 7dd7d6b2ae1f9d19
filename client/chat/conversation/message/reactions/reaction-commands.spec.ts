/*
 * Checks what ReactionCommands.add sends to the store for a message that has reactions already,
 * with the store, the user and the custom emoji faked. Each row gives an emoji and the arguments
 * expected after the two ids, or undefined where no call may be made.
 */
import { signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ChatMessage } from '@common/protocol/chat-records';

import { HalvioFacade } from '../../../store/halvio-facade';
import { MessageEmoji } from '../text/message-emoji';
import { ReactionCommands } from './reaction-commands';

// In the last row neither :lost: nor :gone: can be found, so each is compared by its own code;
// comparing two undefined ids would join them.
it.each([
  ['a renamed emoji under the name of its chip', ':tangerine:', [':orange:', 'first']],
  ['an emoji in the own tone', ':+1:', [':+1:', 'first']],
  ['nothing to a chip that holds the person already', ':wave::skin-tone-3:', undefined],
  ['an emoji that nobody knows to no other such chip', ':lost:', [':lost:', expect.any(String)]],
])('adds %s', async (_, emoji, expected) => {
  const addReaction = vi.fn(() => Promise.resolve());
  const customEmojiMap = signal(
    new Map([
      ['orange', { name: 'orange', currentName: 'tangerine' }],
      ['tangerine', { name: 'tangerine' }],
    ]),
  );
  TestBed.configureTestingModule({
    providers: [
      { provide: HalvioFacade, useValue: { addReaction } },
      { provide: AuthFacade, useValue: { currentUserId: signal('ann') } },
      { provide: MessageEmoji, useValue: { customEmojiMap } },
    ],
  });
  // The user, ann, is in :wave: alone. A call that passes 'first' has joined a chip; a new chip
  // gets a fresh time.
  const reactions = [':orange:', ':+1::skin-tone-2:', ':gone:', ':wave:'].map((name) => ({
    emoji: name,
    userIds: [name === ':wave:' ? 'ann' : 'ben'],
    emojiGroupTimestamp: 'first',
  }));
  await TestBed.inject(ReactionCommands).add('c', { id: 'm', reactions } as unknown as ChatMessage, emoji);
  expect(addReaction.mock.calls).toEqual(expected ? [['c', 'm', ...expected]] : []);
});
