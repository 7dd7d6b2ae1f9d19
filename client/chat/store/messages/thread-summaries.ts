import { inject } from '@angular/core';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { CollectionState, withEach, withEntities } from '@client/core/facade/collection-state';
import { Retries } from '@client/core/facade/retries';
import { ChatThreadSummary } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';
import { withFields } from '../with-fields';

/** Loads what a channel shows of its threads. */
export class ThreadSummaries {
  private readonly api = inject(InternalChatV1Api);
  private readonly loading = new Set<string>();
  private readonly retries = new Retries();

  constructor(private readonly store: ChatStore) {}

  readonly loadThreadsForChannel = async (channelId: string): Promise<void> => {
    this.setLoading(channelId, true);
    const belongs = this.store.generation.ofCommand();
    try {
      await this.load(channelId, () => true);
      this.retries.end(channelId);
    } catch (error) {
      if (belongs()) {
        this.retries.after(error, () => this.loadThreadsForChannel(channelId), channelId);
      }
      throw error;
    } finally {
      this.setLoading(channelId, false);
    }
  };

  forgetLoads(): void {
    this.retries.endAll();
  }

  readonly loadThreadSummary = (channelId: string, threadId: string): Promise<void> =>
    this.load(channelId, ({ id }) => id === threadId);

  /** Replies come in bursts: the summary of their thread is asked for once. */
  readonly ensureThreadSummary = async (channelId: string, threadId: string): Promise<void> => {
    const { threadSummaries } = this.store.channelState(channelId)();
    if (threadSummaries.entityMap.has(threadId) || this.loading.has(threadId)) {
      return;
    }
    this.loading.add(threadId);
    try {
      await this.loadThreadSummary(channelId, threadId);
    } catch {
      // The next reply or the next visit brings it.
    } finally {
      this.loading.delete(threadId);
    }
  };

  private async load(channelId: string, isWanted: (summary: ChatThreadSummary) => boolean): Promise<void> {
    const belongs = this.store.generation.ofCommand();
    const before = this.store.channelState(channelId)().threadSummaries;
    const summaries = await this.api.getThreadSummaries(channelId);
    if (belongs()) {
      const received = summaries.filter(isWanted).map((summary) => ({ ...summary, channelId }));
      this.store.patchChannel(channelId, ({ threadSummaries }) => ({
        threadSummaries: withRead(threadSummaries, received, before, isWanted),
      }));
      // A thread that has been opened has a record of its own: it missed its new name during a gap.
      const { entityMap } = this.store.channelState(channelId)().threadSummaries;
      this.store.updateChats((chats) =>
        withEach(chats, (chat) => withFields(chat, { name: entityMap.get(chat.id)?.name ?? chat.name })),
      );
    }
  }

  private setLoading(channelId: string, isLoading: boolean): void {
    this.store.patchChannel(channelId, ({ threadSummaries }) => ({
      threadSummaries: { ...threadSummaries, isLoading },
    }));
  }
}

type Summaries = CollectionState<ChatThreadSummary>;

/** The summaries as they have been read. What has changed since they were asked for is newer. */
export function withRead(
  held: Summaries,
  received: readonly ChatThreadSummary[],
  before: Summaries,
  isWanted: (summary: ChatThreadSummary) => boolean = () => true,
): Summaries {
  const isGone = ({ id }: ChatThreadSummary) => before.entityMap.has(id) && !held.entityMap.has(id);
  const withNews = (summary: ChatThreadSummary) => {
    const former = new Map(Object.entries(before.entityMap.get(summary.id) ?? {}));
    const fields = Object.entries(held.entityMap.get(summary.id) ?? {});
    return {
      ...summary,
      ...Object.fromEntries(fields.filter(([name, value]) => former.get(name) !== value)),
    };
  };
  return withEntities(held, [
    ...held.entities.filter((summary) => !isWanted(summary) || !before.entityMap.has(summary.id)),
    ...received.filter((summary) => !isGone(summary)).map(withNews),
  ]);
}
