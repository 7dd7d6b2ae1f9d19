import { inject } from '@angular/core';

import { ChatsApi } from '@client/core/api/chat/chats-api';
import { CollectionState, withEach, withEntities } from '@client/core/facade/collection-state';
import { Loader } from '@client/core/facade/loader';

import { ChatStore } from '../chat-store';
import { ShownThread } from '../shown-records';
import { withFields } from '../with-fields';
import { withNews } from '../with-news';

interface ReadSummaries {
  readonly before: Summaries;
  readonly summaries: readonly ShownThread[];
}

/** Loads what a channel shows of its threads. */
export class ThreadSummaries {
  private readonly api = inject(ChatsApi);
  private readonly lists: Loader<string>;

  constructor(private readonly store: ChatStore) {
    this.lists = store.loader({
      read: async ([channelId = '']) => ({
        before: store.channelState(channelId)().threadSummaries,
        summaries: await this.api.getThreadSummaries(channelId),
      }),
      write: (read, [channelId = '']) => this.write(channelId, read),
      mostKeys: 1,
    });
  }

  readonly isLoading = (channelId: string): boolean => this.lists.status(channelId) === 'loading';

  /** Called whenever somebody opens the channel, since events don't tell of every thread. */
  readonly loadThreadsForChannel = (channelId: string): Promise<void> => this.lists.refresh(channelId);

  readonly ensureThreadSummary = async (channelId: string, threadId: string): Promise<void> => {
    if (!this.store.channelState(channelId)().threadSummaries.entityMap.has(threadId)) {
      await this.lists.refresh(channelId);
    }
  };

  private write(channelId: string, { before, summaries }: ReadSummaries): void {
    const received = summaries.map((summary) => ({ ...summary, channelId }));
    this.store.patchChannelState(channelId, ({ threadSummaries }) => ({
      threadSummaries: withRead(threadSummaries, received, before),
    }));
    // A thread that was opened has a record of its own, which missed a new name during a gap.
    const { entityMap } = this.store.channelState(channelId)().threadSummaries;
    this.store.updateChats((chats) =>
      withEach(chats, (chat) => withFields(chat, { name: entityMap.get(chat.id)?.name ?? chat.name })),
    );
  }
}

type Summaries = CollectionState<ShownThread>;

/** The summaries as they were read. Those that have changed since the request stay as they are now. */
export function withRead(held: Summaries, received: readonly ShownThread[], before: Summaries): Summaries {
  const isGone = ({ id }: ShownThread) => before.entityMap.has(id) && !held.entityMap.has(id);
  return withEntities(held, [
    ...held.entities.filter(({ id }) => !before.entityMap.has(id)),
    ...received
      .filter((summary) => !isGone(summary))
      .map((summary) => withNews(summary, held.entityMap.get(summary.id), before.entityMap.get(summary.id))),
  ]);
}
