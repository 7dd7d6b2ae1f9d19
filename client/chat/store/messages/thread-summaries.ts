import { inject } from '@angular/core';

import { InternalChatV1Api } from '@client/core/api/chat/internal-chat-v1-api';
import { withEntities } from '@client/core/facade/collection-state';
import { Retries } from '@client/core/facade/retries';
import { ChatThreadSummary } from '@client/core/records/chat-records';

import { ChatStore } from '../chat-store';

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
      this.store.patchChannel(channelId, ({ threadSummaries: held }) => ({
        threadSummaries: withEntities(held, [
          // Threads that came meanwhile stay; those that are gone from the service's list don't.
          ...held.entities.filter((summary) => !isWanted(summary) || !before.entityMap.has(summary.id)),
          ...received.map((summary) => withLatestReply(summary, held.entityMap.get(summary.id))),
        ]),
      }));
    }
  }

  private setLoading(channelId: string, isLoading: boolean): void {
    this.store.patchChannel(channelId, ({ threadSummaries }) => ({
      threadSummaries: { ...threadSummaries, isLoading },
    }));
  }
}

/** A reply may have come after the list was read. */
function withLatestReply(
  received: ChatThreadSummary,
  held: ChatThreadSummary | undefined,
): ChatThreadSummary {
  const isOlder = (received.lastMessage?.createdDateTime ?? '') < (held?.lastMessage?.createdDateTime ?? '');
  return held && isOlder
    ? { ...received, lastMessage: held.lastMessage, participants: held.participants }
    : received;
}
