import { inject } from '@angular/core';
import { patchState } from '@ngrx/signals';

import { SlashCommandsApi } from '@client/core/api/chat/slash-commands-api';
import { AuthFacade } from '@client/core/auth/auth.facade';
import { Loader } from '@client/core/facade/loader';
import { Feedback } from '@client/core/feedback/feedback';
import { isHttpErrorResponse } from '@client/core/http/http-errors';
import { Senders } from '@client/core/http/senders';
import { LoggerService } from '@client/core/logging/logger.service';
import { ServerEventHandlers } from '@client/core/socket/server-events';
import { UsersFacade } from '@client/orgs/users/users.facade';
import { SlashCommand, SlashCommandInvocation } from '@common/protocol/org-records';
import { UserType } from '@common/protocol/people-records';

import { ChatStore } from './chat-store';
import { OpenConversations } from './open-conversations';

/** The key of the org's own list, where chats have their id. */
const ORG = '';

const FAILURES: Readonly<Record<number, string>> = {
  403: "You don't have permission to use this command.",
  404: "That command isn't available in this channel.",
  429: "You're sending commands too quickly — try again shortly.",
};

/** The commands that apps offer: all of the org's, and those of each chat. */
export class SlashCommands {
  private readonly api = inject(SlashCommandsApi);
  private readonly auth = inject(AuthFacade);
  private readonly users = inject(UsersFacade);
  private readonly senders = inject(Senders);
  private readonly feedback = inject(Feedback);
  private readonly logger = inject(LoggerService);
  private readonly lists: Loader<string>;

  constructor(
    private readonly store: ChatStore,
    views: OpenConversations,
  ) {
    const { state } = store;
    this.lists = store.loader({
      read: ([chatId = ORG]) =>
        chatId === ORG ? this.api.getSlashCommands() : this.api.getChannelSlashCommands(chatId),
      write: (commands, [chatId = ORG]) =>
        patchState(state, ({ slashCommands }) => ({
          slashCommands: new Map(slashCommands).set(chatId, commands ?? []),
        })),
      failure: 'There was an error loading slash commands.',
      isShown: (chatId) => views.chatIds.has(chatId),
      mostKeys: 1,
    });
  }

  readonly loadSlashCommands = (): Promise<void> => this.lists.load(ORG);
  readonly loadChannelSlashCommands = (chatId: string): Promise<void> => this.lists.load(chatId);

  /** Undefined until they have been loaded. */
  readonly slashCommands = (): readonly SlashCommand[] | undefined => this.channelSlashCommands(ORG);
  readonly channelSlashCommands = (chatId: string): readonly SlashCommand[] | undefined =>
    this.store.state.slashCommands().get(chatId);

  /** Resolves to whether the app took the command. A toast has reported a failure by then. */
  readonly invokeSlashCommand = async (
    chatId: string,
    invocation: SlashCommandInvocation,
  ): Promise<boolean> => {
    const sender = this.senders.current();
    try {
      await this.api.invokeSlashCommand(chatId, invocation);
      return true;
    } catch (error) {
      this.logger.error('[HalvioFacade] Failed to invoke slash command', error);
      const status = isHttpErrorResponse(error) ? error.status : 0;
      if (this.senders.isSignedIn(sender)) {
        this.feedback.showError(FAILURES[status] ?? 'There was an error running that command.');
        if (status === 404) {
          void this.lists.refresh(chatId);
        }
      }
      return false;
    }
  };

  /** Any list may have changed with an app, so all are loaded again when they are needed. */
  appsChanged(): void {
    this.lists.distrust();
  }

  /**
   * Loads the list again when an app joins or leaves a chat, and when the signed-in person joins: apps offer their
   * commands where they are members, and only members hear of changes.
   */
  readonly socketHandlers: ServerEventHandlers = {
    InternalChatMembersAdded: ({ internalChatId, users }) => {
      if (users.some(({ id }) => this.mayBeApp(id) || this.isMe(id))) {
        this.distrust(internalChatId);
      }
    },
    InternalChatMembersRemoved: ({ internalChatId, userIds }) => {
      // The service refuses the list to people who have been removed.
      if (userIds.some((id) => this.mayBeApp(id)) && !userIds.some((id) => this.isMe(id))) {
        this.distrust(internalChatId);
      }
    },
  };

  private distrust(chatId: string): void {
    if (this.lists.status(chatId) !== 'not asked') {
      this.lists.distrust(chatId);
    }
  }

  private isMe(userId: string): boolean {
    return userId === this.auth.currentUserId();
  }

  private mayBeApp(userId: string): boolean {
    const user = this.users.usersMap().get(userId);
    return !user || user.userType === UserType.IntegrationBot;
  }
}
