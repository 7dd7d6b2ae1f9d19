import { patchState } from '@ngrx/signals';

import { withEach } from '@client/core/facade/collection-state';
import { User } from '@common/protocol/people-records';

import { ChatStore } from '../chat-store';
import { withFields } from '../with-fields';
import { withPerson } from './members';

/** Changes a person's record wherever memberships carry a copy of it. */
export function changePerson(store: ChatStore, userId: string, news: Partial<User>): void {
  store.updateChats((chats) =>
    withEach(chats, (chat) => withFields(chat, { memberships: withPerson(chat.memberships, userId, news) })),
  );
  patchState(store.state, ({ spaces }) => ({
    spaces: withEach(spaces, (space) =>
      withFields(space, { memberships: withPerson(space.memberships, userId, news) }),
    ),
  }));
}
