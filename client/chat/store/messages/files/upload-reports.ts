import { inject } from '@angular/core';

import { AuthFacade } from '@client/core/auth/auth.facade';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { FileUploadStatus } from '@common/protocol/chat-enums';
import { ChatFile, ChatMessage, MessageAttachment } from '@common/protocol/chat-records';

import { ChatStore } from '../../chat-store';
import { mergeAttachment, withoutFile } from './attachments';
import { MessageCopies } from '../message-copies';
import { messageWithFile, withAttachment } from '../message-events';

/**
 * Follows uploads and previews of the files in messages. A report may come before the message that carries
 * its file.
 */
export class UploadReports {
  private readonly auth = inject(AuthFacade);
  private readonly early = new Map<string, Partial<ChatFile>>();

  constructor(
    private readonly store: ChatStore,
    private readonly copies: MessageCopies,
  ) {}

  readonly socketHandlers: ServerEventHandlers = {
    FileUploadCompleted: ({ chatId, chatFileId, chatFile }) =>
      this.report(chatId, chatFileId, { ...chatFile, uploadStatus: FileUploadStatus.Completed }),
    FileUploadError: ({ chatId, chatFileId }) =>
      this.report(chatId, chatFileId, { uploadStatus: FileUploadStatus.InError }),
    // This event doesn't name the chat, so every loaded chat is searched for the file.
    FilePreviewStatusUpdated: ({ chatFileId, previewStatus, chatFile }) =>
      this.store.knownChatIds
        .filter((chatId) => this.findMessage(chatId, chatFileId))
        .forEach((chatId) => this.report(chatId, chatFileId, { ...chatFile, previewStatus })),
    MessageAttachmentRemoved: ({ orgId, chatId, messageId, chatFileId }) => {
      if (orgId === this.auth.currentOrgId()) {
        this.copies.change(chatId, messageId, withoutFile(chatFileId));
      }
    },
    MessageAttachmentChanged: ({ orgId, chatId, messageId, chatFileId, libraryFileId }) => {
      if (orgId === this.auth.currentOrgId()) {
        const link = (attachment: MessageAttachment) =>
          attachment.libraryFileId ? attachment : { ...attachment, libraryFileId };
        this.copies.change(chatId, messageId, withAttachment(chatFileId, link));
      }
    },
  };

  /** Adds what earlier reports have said about its files to a message that has just come. */
  applyTo(message: ChatMessage, held: ChatMessage | undefined): ChatMessage {
    if (!message.attachments?.length) {
      return message;
    }
    const attachments = message.attachments.map((attachment) => {
      const { chatFileId } = attachment;
      const known = held?.attachments?.find((one) => one.chatFileId === chatFileId);
      const merged = mergeAttachment(mergeAttachment(attachment, known), this.early.get(chatFileId));
      this.early.delete(chatFileId);
      return merged;
    });
    return { ...message, attachments };
  }

  forget(): void {
    this.early.clear();
  }

  private report(chatId: string, chatFileId: string, report: Partial<ChatFile>): void {
    const change = (attachment: MessageAttachment) => mergeAttachment(attachment, report);
    const message = this.findMessage(chatId, chatFileId);
    if (message) {
      this.copies.change(chatId, message.id, withAttachment(chatFileId, change));
      return;
    }
    const { loadedSomeMessages, pagesInFlight } = this.store.channelState(chatId)();
    if (loadedSomeMessages || pagesInFlight > 0) {
      this.early.set(chatFileId, report);
    }
    this.store.applyToMessages(chatId, { type: 'file-changed', chatFileId, change });
  }

  private findMessage(chatId: string, chatFileId: string): ChatMessage | undefined {
    return messageWithFile(this.store.channelState(chatId)().messages.entities, chatFileId);
  }
}
