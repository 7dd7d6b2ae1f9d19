import { Component, computed, effect, inject, input, untracked } from '@angular/core';
import { MatTooltip } from '@angular/material/tooltip';

import { SearchItemHeaderComponent } from '@client/chat/icons/search-item-header.component';
import { HalvioDataState } from '@client/chat/screen-state/halvio-data-state';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { HalvioFilesFacade } from '@client/files/halvio-files.facade';
import { libraryEntryToChatFile, libraryPathLabel } from '@client/files/library-store/library-entries';
import { LibraryFileStore } from '@client/files/library-store/library-file-store';
import { FilePreviewer } from '@client/files/preview/file-previewer';
import { AttachmentUtils } from '@client/files/records/attachment-utils';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { ButtonNameDirective } from '@client/ui-kit/button/button-name.directive';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { ChannelMove, GoToDM_Outline, IconComponent, Save } from '@client/ui-kit/icons';
import { TooltipIfClippedDirective } from '@client/ui-kit/list-item/tooltip-if-clipped.directive';
import { ChatTypes } from '@common/protocol/chat-enums';
import { ChatFile } from '@common/protocol/chat-records';
import { LibraryFileEntry } from '@common/protocol/library-records';

import { highlightedPieces } from './highlighted-pieces';

const DATE = new Intl.DateTimeFormat('en-US', { year: 'numeric', month: '2-digit', day: '2-digit' });

/** One file as a card that opens its preview, with the ways to download it and to its message. */
@Component({
  selector: 'halvio-search-file',
  imports: [
    ButtonComponent,
    ButtonNameDirective,
    IconComponent,
    MatTooltip,
    SearchItemHeaderComponent,
    TooltipIfClippedDirective,
  ],
  templateUrl: './search-file.component.html',
  styleUrl: './search-file.component.scss',
})
export class SearchFileComponent {
  readonly file = input.required<ChatFile | LibraryFileEntry>();
  readonly spaceId = input.required<string | undefined>();
  readonly channelId = input.required<string>();
  readonly messageId = input.required<string>();
  /** Terms to mark in the name. */
  readonly searchHighlights = input<readonly string[]>([]);

  private readonly data = inject(HalvioDataState);
  private readonly files = inject(HalvioFilesFacade);
  private readonly library = inject(LibraryFileStore);
  private readonly users = inject(UsersFacade);
  private readonly currentUserId = inject(AuthFacade).currentUserId;
  private readonly previewer = inject(FilePreviewer);
  protected readonly icons = { Save };

  /** The current record of the library file that the message links to. */
  private readonly linked = computed(() => {
    const file = this.file();
    return 'libraryFileId' in file ? (this.library.fileMap().get(file.libraryFileId) ?? file) : undefined;
  });
  private readonly chatFile = computed((): ChatFile => {
    const file = this.file();
    return 'libraryFileId' in file ? libraryEntryToChatFile(this.linked() ?? file, '') : file;
  });
  protected readonly chat = computed(() => this.data.channelMap().get(this.channelId()));
  /** The file as the store of files holds it, with its picture. */
  protected readonly held = computed(() => this.files.fileMap().get(this.chatFile().id));
  protected readonly icon = computed(() => AttachmentUtils.fileTypeIcon(this.held()?.mimeType));
  protected readonly name = computed(() =>
    highlightedPieces(this.held()?.fileName ?? '', this.searchHighlights()),
  );
  protected readonly byLine = computed(() => {
    const linked = this.linked();
    if (linked) {
      return libraryPathLabel(linked);
    }
    const { uploadedById = '', createdDateTime } = this.held() ?? {};
    const isOwn = uploadedById === this.currentUserId();
    const uploader = isOwn ? 'You' : (this.users.usersMap().get(uploadedById)?.firstName ?? '');
    return createdDateTime && `by ${uploader} · ${DATE.format(new Date(createdDateTime))}`;
  });
  protected readonly wayBack = computed(() => {
    const type = this.chat()?.type;
    const place = type === ChatTypes.Direct ? 'Message' : type === ChatTypes.Thread ? 'Thread' : 'Channel';
    return { name: `View in ${place}`, icon: type === ChatTypes.Direct ? GoToDM_Outline : ChannelMove };
  });

  constructor() {
    effect(() => {
      const chatId = this.channelId();
      const uploader = this.chatFile().uploadedById;
      untracked(() => {
        void this.data.loadChannel(chatId);
        this.users.loadUsersByIds(uploader ? [uploader] : []);
      });
    });
    const place = computed(
      () => {
        const { id, type, spaceId } = this.chat() ?? {};
        return id ? { id, type, spaceId } : undefined;
      },
      { equal: (a, b) => a?.id === b?.id && a?.spaceId === b?.spaceId },
    );
    effect(() => {
      const [file, linked, chat, messageId] = [this.chatFile(), this.linked(), place(), this.messageId()];
      const options = { loadInline: false };
      untracked(() => {
        if (linked) {
          void this.files.registerLibraryFile(file, linked.version ?? 0, { messageId, ...options });
        } else if (chat) {
          void this.files.registerFile(file, { chat, messageId }, options);
        }
      });
    });
  }

  protected openPreview(): void {
    const file = this.held();
    if (file) {
      this.previewer.open({ startingFileId: file.id });
    }
  }

  protected downloadFile(): void {
    const file = this.held();
    if (file) {
      void this.files.downloadAttachment(file);
    }
  }

  protected goToChannel(): void {
    void this.data.navigateToMessage(this.channelId(), this.messageId()).catch(() => undefined);
  }
}
