import { Service, inject } from '@angular/core';
import { filter, firstValueFrom, map, timeout } from 'rxjs';

import { chatLabel } from '@client/chat/conversation/view/conversation-texts';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { MessagesApi } from '@client/core/api/chat/messages-api';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { Senders } from '@client/core/http/senders';
import { ServerEvents } from '@client/core/socket/server-events';
import { LibraryFileToShare } from '@client/files/library-store/linked-copy-actions';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { MessageBlockType } from '@common/protocol/chat-enums';

/** The time for which a pin waits for its message. */
const SHARE_ECHO_TIMEOUT_MS = 15_000;

export interface LibraryShareRequest {
  readonly file: LibraryFileToShare;
  readonly chatId: string;
  /** May be empty. */
  readonly text: string;
  readonly pin: boolean;
}

export const LIBRARY_SHARE_ERROR_TEXTS = {
  Unavailable: "This file can't be shared anymore. It may have been deleted or moved.",
  Failed: "Couldn't share the file. Try again.",
} as const;

/** The reason why nothing was shared; undefined if it was. */
export type LibraryShareOutcome = keyof typeof LIBRARY_SHARE_ERROR_TEXTS | undefined;

/** Posts a message with a linked copy of a library file, and pins it if asked to. */
@Service()
export class LibraryShareService {
  private readonly chats = inject(HalvioDataState).channelMap;
  private readonly api = inject(MessagesApi);
  private readonly senders = inject(Senders);
  private readonly events = inject(ServerEvents);
  private readonly toasts = inject(NotificationService);

  async share({ file, chatId, text, pin }: LibraryShareRequest): Promise<LibraryShareOutcome> {
    const chat = this.chats().get(chatId);
    if (!chat) {
      return 'Failed';
    }
    const asSender = this.senders.fixed();
    // The message may come back before the request is answered.
    const echo = pin ? this.waitForEcho(chatId, file.libraryFileId) : undefined;
    echo?.catch(() => undefined);
    try {
      await this.api.postChatMessage(chat, {
        body: [{ type: MessageBlockType.Text, text: text.trim() }],
        libraryFileIds: [file.libraryFileId],
      });
    } catch (error) {
      return isHttpErrorResponse(error) && error.status === 400 ? 'Unavailable' : 'Failed';
    }
    const report = `Shared ${file.fileName} to ${chatLabel(chat)}`;
    try {
      const messageId = await echo;
      if (messageId) {
        await asSender(() => this.api.pinMessage(chat, messageId));
      }
      this.toasts.showSuccess(report);
    } catch {
      this.toasts.showError(`${report}, but couldn't pin it.`);
    }
    return undefined;
  }

  /** The id of the new message of this person that carries the file, as soon as the socket brings it. */
  private waitForEcho(chatId: string, libraryFileId: string): Promise<string> {
    const { userId } = this.senders.current();
    return firstValueFrom(
      this.events.of('MessagePostedV2').pipe(
        map(({ message }) => message),
        filter(
          (message) =>
            message.chatId === chatId &&
            message.userId === userId &&
            !message.editedDateTime &&
            // An older message comes again when it gets a thread.
            !message.childThreadId &&
            Boolean(message.attachments?.some((attachment) => attachment.libraryFileId === libraryFileId)),
        ),
        map(({ id }) => id),
        timeout(SHARE_ECHO_TIMEOUT_MS),
      ),
    );
  }
}
