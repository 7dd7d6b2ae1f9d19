import { computed, inject, linkedSignal } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';

import { ViewState } from '../../../screen-state/conversation/view-state';
import { HalvioDataState } from '../../../screen-state/halvio-data-state';
import { ShownMessage } from '../../../store/shown-records';
import { ShownConversation } from '../../view/shown-conversation';

/** What decides where the "New" line stands. */
export interface ReadingMoment {
  readonly chatId: string | undefined;
  /** The messages are there, and it is known what has been read of them. */
  readonly isKnown: boolean;
  readonly readUntil: string;
  readonly isSeen: boolean;
  /** The person has scrolled away from the newest message: what arrives comes below the screen. */
  readonly isAway: boolean;
  readonly hasUnread: boolean;
}

/**
 * The time after which messages count as new. It is decided when the person comes to the chat, or back to the window.
 * While they read, the line stays where it is: what arrives before their eyes is no news.
 */
export function newAfter(
  now: ReadingMoment,
  before?: { readonly source: ReadingMoment; readonly value: string | undefined },
): string | undefined {
  const news = now.hasUnread ? now.readUntil : undefined;
  if (!before || before.source.chatId !== now.chatId) {
    return news;
  }
  const isReading = before.source.isKnown && now.isSeen;
  const wasMarkedUnread = now.readUntil < before.source.readUntil;
  const hasArrivedUnseen = now.isAway && !before.source.hasUnread;
  return isReading && !wasMarkedUnread && !hasArrivedUnseen ? before.value : (news ?? before.value);
}

/** Where the "New" line of a conversation stands. Create it in a field: it uses `inject`. */
export class NewLine {
  private readonly shown = inject(ShownConversation);
  private readonly view = inject(ViewState);
  private readonly unreads = inject(HalvioDataState).unreadsMap;
  private readonly userId = inject(AuthFacade).currentUserId;

  private readonly readUntil = computed(
    () => this.unreads().get(this.shown.chatId() ?? '')?.lastReadDateTime,
  );
  private readonly after = linkedSignal<ReadingMoment, string | undefined>({
    source: () => ({
      chatId: this.shown.chatId(),
      isKnown:
        this.readUntil() !== undefined &&
        (this.shown.messages().length > 0 || this.shown.loadedAllMessages()),
      readUntil: this.readUntil() ?? '',
      isSeen: this.view.isSeen(),
      isAway: this.isAway(),
      hasUnread: this.firstAfter(this.readUntil()) !== undefined,
    }),
    computation: newAfter,
  });
  /** When the message below the line was written. It moves up while older new messages are being loaded. */
  readonly since = computed(() => this.firstAfter(this.after())?.createdDateTime);

  constructor(private readonly isAway: () => boolean) {}

  /** Removes the line: whoever writes has read everything. */
  clear(): void {
    this.after.set(undefined);
  }

  private firstAfter(time: string | undefined): ShownMessage | undefined {
    const isNews = ({ createdDateTime, userId, vm }: ShownMessage) =>
      createdDateTime > (time ?? '') && userId !== this.userId() && !vm?.isEphemeral;
    return time === undefined ? undefined : this.shown.messages().find(isNews);
  }
}
