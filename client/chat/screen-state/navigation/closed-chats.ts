import { DestroyRef, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';

import { FacadeEvent } from '@client/core/facade/base-facade';
import { loadEarly } from '@client/core/first-screen/load-early';
import { importAgain } from '@client/core/utils/async/import-again';
import { AlertNotificationsService } from '@client/ui-kit/alerts/alert-notifications.service';
import { AlertRank } from '@client/ui-kit/alerts/alert-stack';
import { NotificationService } from '@client/ui-kit/toast/notification.service';

import { HalvioFacade } from '../../store/halvio-facade';
import { HalvioFacadeEvents } from '../../store/halvio-facade-events';
import { MessageDraftService } from '../drafts/message-draft.service';
import type { Unsent } from './closed-chat-alert.component';

const NEWS_MS = 8000;

const loadCard = () =>
  importAgain(() => import('./closed-chat-alert.component')).then((m) => m.ClosedChatAlertComponent);

/**
 * Tells people that the chat on their screen was closed to them, and gives back what they had begun to write in any
 * chat that was.
 */
export class ClosedChats {
  private readonly store = inject(HalvioFacade);
  private readonly drafts = inject(MessageDraftService);
  private readonly alerts = inject(AlertNotificationsService);
  private readonly notifications = inject(NotificationService);
  private readonly lifetime = inject(DestroyRef);
  /** What people have got back already: a chat and its space may close one after the other. */
  private readonly givenBack = new WeakSet<object>();

  constructor() {
    loadEarly(loadCard);
    this.store.events.pipe(takeUntilDestroyed()).subscribe((event) => this.follow(event));
  }

  private follow({ type, payload }: FacadeEvent<HalvioFacadeEvents>): void {
    if (type === 'ChannelArchived') {
      const { channelId, name, wasBrowsed } = payload;
      const end = wasBrowsed ? 'is no longer open to you' : 'was archived';
      this.tell(`${name ?? 'The conversation'} ${end}`, [channelId], !name);
    } else if (type === 'RemovedFromChannel') {
      const { channelId, isOwnDeed } = payload;
      // Whoever has left a space hears of its channels only when the store has dropped them.
      const name = payload.name ?? this.store.channelMap().get(channelId)?.name;
      this.tell(`You're no longer in ${name ?? 'the conversation'}`, [channelId], isOwnDeed || !name);
    } else if (type === 'RemovedFromSpace') {
      const { spaceId, isOwnDeed } = payload;
      const name = this.store.spaceMap().get(spaceId)?.name ?? 'the space';
      const chats = this.store.channels().filter((chat) => chat.spaceId === spaceId);
      this.tell(
        `You're no longer in ${name}`,
        chats.map(({ id }) => id),
        isOwnDeed,
      );
    }
  }

  private tell(heading: string, chatIds: readonly string[], isOwnDeed = false): void {
    const threads = this.store
      .channels()
      .filter(({ parentChannelId = '' }) => chatIds.includes(parentChannelId));
    const closedIds = new Set([...chatIds, ...threads.map(({ id }) => id)]);
    const unsent = this.drafts
      .within(closedIds)
      .map(({ content }) => content())
      .filter((content) => !this.givenBack.has(content));
    unsent.forEach((content) => this.givenBack.add(content));
    const text = unsent
      .filter(({ text, source }) => text.trim() && text !== source)
      .map(({ text }) => text)
      .join('\n\n');
    const enclosures = unsent.flatMap((content) => content.enclosures);
    const shownIds = this.store.shownChatIds();
    const isNews = !isOwnDeed && [...closedIds].some((id) => shownIds.has(id));
    if (text || enclosures.length || isNews) {
      this.show(heading, { text, enclosures }).catch((error: unknown) =>
        this.notifications.showError(heading, error),
      );
    }
  }

  private async show(heading: string, unsent: Unsent): Promise<void> {
    const card = await loadCard();
    if (this.lifetime.destroyed) {
      return;
    }
    const inputs = { heading, unsent: () => unsent };
    const stays = unsent.text || unsent.enclosures.length;
    this.alerts.showTopAlert(heading, card, inputs, stays ? undefined : NEWS_MS, AlertRank.News);
  }
}
