import { Service, Signal, WritableSignal, inject, signal } from '@angular/core';

import { DraftAttachment } from '@client/chat/screen-state/drafts/draft-attachment';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { ChatReference } from '@client/core/api/chat/chat-paths';
import { AsSender } from '@client/core/http/senders';
import { NotificationService } from '@client/ui-kit/toast/notification.service';
import { ChatTypes } from '@common/protocol/chat-enums';

import { HalvioFilesFacade } from '../halvio-files.facade';
import { RunningUploads } from '../uploads/running-uploads';
import { namesOf } from './offered-files';

type AttachedFile = DraftAttachment['file'];

/** The state of an attached file's upload. */
export interface AttachedUpload {
  readonly chatId: string;
  /** The service's id of the file, once its upload has started. */
  readonly fileId?: string;
  readonly hasFailed?: boolean;
}

/**
 * The files attached to drafts. Each upload starts when the file is attached; for a thread that doesn't exist
 * yet, it starts when the message is sent. Sending also repeats uploads that have failed.
 */
@Service()
export class AttachedFiles {
  private readonly files = inject(HalvioFilesFacade);
  private readonly chats = inject(HalvioDataState);
  private readonly toasts = inject(NotificationService);
  private readonly running = inject(RunningUploads);
  private readonly uploads = new WeakMap<AttachedFile, WritableSignal<AttachedUpload | undefined>>();
  private readonly starts = new WeakMap<AttachedFile, Promise<void>>();

  /** Undefined until the file has a chat to be uploaded to. */
  uploadOf({ file, uploaded }: DraftAttachment): Signal<AttachedUpload | undefined> {
    return this.stateOf(file, uploaded);
  }

  /** Uploads files that were just attached, unless the chat is a thread that doesn't exist yet. */
  async begin(files: readonly File[], chatId: string, asSender: AsSender): Promise<void> {
    const chat = this.chats.channelMap().get(chatId);
    if (chat && files.length > 0) {
      await this.upload(files, chat, asSender);
    }
  }

  /**
   * Returns the ids with which a message of this chat names the files. Rejects if one of them can't be
   * uploaded.
   */
  async idsFor(
    attachments: readonly DraftAttachment[],
    chatId: string,
    asSender: AsSender,
  ): Promise<readonly string[]> {
    attachments.forEach((attachment) => this.uploadOf(attachment));
    const files = attachments.map(({ file }) => file);
    await Promise.all(files.map((file) => this.starts.get(file)));
    const unsent = files.filter((file) => !this.idIn(file, chatId));
    const missing = unsent.filter((file) => file instanceof File);
    this.refuse(
      unsent.filter((file) => !missing.some((one) => one === file)),
      'the page was loaded anew',
    );
    const isReadable = await Promise.all(missing.map(canBeRead));
    const changed = missing.filter((_, position) => !isReadable[position]);
    this.refuse(changed, changed.length > 1 ? 'they were changed' : 'it was changed');
    if (missing.length > 0) {
      // A thread that has just been created may not be in the store yet.
      const chat = this.chats.channelMap().get(chatId) ?? { id: chatId, type: ChatTypes.Thread };
      await this.upload(missing, chat, asSender);
    }
    return files.map((file) => {
      const id = this.idIn(file, chatId);
      if (!id) {
        throw new Error(`${file.name} could not be uploaded`);
      }
      return id;
    });
  }

  /** Throws if there are any. The person has to attach them again. */
  private refuse(files: readonly AttachedFile[], reason: string): void {
    if (files.length > 0) {
      const them = files.length > 1 ? 'them' : 'it';
      const text = `${namesOf(files)} can't be sent any more since ${reason}. Attach ${them} again.`;
      this.toasts.showError(text);
      throw new Error(text);
    }
  }

  async tryAgain(file: File, asSender: AsSender): Promise<void> {
    const chat = this.chats.channelMap().get(this.stateOf(file)()?.chatId ?? '');
    if (chat) {
      await this.upload([file], chat, asSender);
    }
  }

  private async upload(files: readonly File[], chat: ChatReference, asSender: AsSender): Promise<void> {
    const set = (file: File, fields: Partial<AttachedUpload> = {}) =>
      this.stateOf(file).set({ chatId: chat.id, ...fields });
    const start = async () => {
      const onError = (file?: File) => file && set(file, { hasFailed: true });
      const started = await asSender(() => this.files.uploadFiles(chat, files, onError)).catch(() => []);
      for (const file of files) {
        const fileId = started.find((one) => one.file === file)?.fileId;
        if (!this.stateOf(file)()?.hasFailed) {
          set(file, fileId ? { fileId } : { hasFailed: true });
        }
      }
    };
    files.forEach((file) => set(file));
    const end = start();
    files.forEach((file) => this.starts.set(file, end));
    await end;
  }

  /** Where the service has the file, once it has all of it. */
  wholeUploadOf(file: AttachedFile): DraftAttachment['uploaded'] {
    const { chatId = '', fileId, hasFailed } = this.stateOf(file)() ?? {};
    const isWhole = fileId && !hasFailed && !this.running.all().some(({ id }) => id === fileId);
    return isWhole ? { chatId, fileId } : undefined;
  }

  private idIn(file: AttachedFile, chatId: string): string | undefined {
    const upload = this.stateOf(file)();
    return upload?.chatId === chatId && !upload.hasFailed ? upload.fileId : undefined;
  }

  private stateOf(file: AttachedFile, first?: AttachedUpload): WritableSignal<AttachedUpload | undefined> {
    const state = this.uploads.get(file) ?? signal(first);
    this.uploads.set(file, state);
    return state;
  }
}

/** Browsers give no access to a file that was changed on the disk since it was picked. */
const canBeRead = (file: File): Promise<boolean> =>
  file
    .slice(0, 1)
    .arrayBuffer()
    .then(
      () => true,
      () => false,
    );
