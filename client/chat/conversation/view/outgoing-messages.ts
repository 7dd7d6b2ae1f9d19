import { Injector, inject, runInInjectionContext } from '@angular/core';

import { NewMessage } from '@client/core/api/chat/messages-api';
import { Features } from '@client/core/features/features';
import { MessageBlockType } from '@common/protocol/chat-enums';

import '../../composer/enclosures/enclosure-kind';
import { OutgoingText } from '../../screen-state/drafts/draft-archive';

export const textBody = (text: string) => [{ type: MessageBlockType.Text, text }];

/** Makes messages of what left a draft. Create it in a field: it uses `inject`. */
export class OutgoingMessages {
  private readonly injector = inject(Injector);
  private readonly kinds = inject(Features).at('enclosures');

  /**
   * Builds the message. Enclosures may take a while, since files may first have to be shared with the chat.
   */
  async of({ text, reply, enclosures = [] }: OutgoingText, chatId: string): Promise<NewMessage> {
    const parts = await Promise.all(
      this.kinds().map((kind) => {
        const contents = enclosures.flatMap((one) => (one.kind === kind.kind ? [one.content] : []));
        return contents.length > 0
          ? runInInjectionContext(this.injector, () => kind.partsOf(contents, chatId))
          : {};
      }),
    );
    const idsIn = (field: 'fileIds' | 'libraryFileIds') => {
      const ids = parts.flatMap((part) => part[field] ?? []);
      return ids.length > 0 ? ids : undefined;
    };
    return {
      body: [...textBody(text), ...parts.flatMap(({ body }) => body ?? [])],
      replyToMessageId: reply?.messageId,
      fileIds: idsIn('fileIds'),
      libraryFileIds: idsIn('libraryFileIds'),
    };
  }
}
