import { DestroyRef, Signal, computed, effect, inject, signal, untracked } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { takesLong } from '@client/core/utils/async/takes-long';

import { ChatDraft } from '../state/drafts/chat-draft';
import { ComposerText } from './composer-text';
import { COMPOSER_DIRECTORY } from './org-composer-directory';
import { parseSlashCommand } from './suggestions/command-suggestions';

/** The commands of integrations that a composer offers. Create it in a field: it uses `inject`. */
export class ComposerCommands {
  private readonly directory = inject(COMPOSER_DIRECTORY).slashCommands;
  private readonly isOn = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableBotIntegrations);
  private readonly lifetime = inject(DestroyRef);
  /** Chats in which a command is running. The composer may show another chat before the command is done. */
  private readonly waitingChatIds = signal<readonly string[]>([]);
  private readonly isWaiting = computed(() => this.waitingChatIds().includes(this.chatId() ?? ''));
  readonly takesLong = takesLong(this.isWaiting);

  /** Without a chat id no commands are offered. */
  constructor(
    private readonly chatId: Signal<string | undefined>,
    private readonly draft: Signal<ChatDraft | undefined>,
  ) {
    effect(() => {
      const chatId = this.chatId();
      if (chatId && this.isOn()) {
        untracked(() => this.directory?.load(chatId));
      }
    });
  }

  readonly all = computed(() => {
    const chatId = this.chatId();
    return chatId && this.isOn() ? (this.directory?.of(chatId) ?? []) : [];
  });

  /** A command goes to its integration instead of into the chat; its text stays until that has worked. */
  tryRun(plainText: string, text: ComposerText): boolean {
    const chatId = this.chatId();
    const meant = parseSlashCommand(plainText, this.all());
    if (!meant || !chatId || !this.directory) {
      return false;
    }
    if (!this.isWaiting()) {
      this.waitingChatIds.update((chatIds) => [...chatIds, chatId]);
      const isDone = this.directory.run(chatId, meant.command, meant.text);
      void this.clearAfter(isDone, chatId, text);
    }
    return true;
  }

  /** Clears the command from the composer once it has worked, unless the text was changed meanwhile. */
  private async clearAfter(isDone: Promise<boolean>, chatId: string, text: ComposerText): Promise<void> {
    const editor = text.editor();
    const draft = this.draft();
    const written = editor && text.finish(editor);
    const hasWorked = await isDone;
    this.waitingChatIds.update((chatIds) => chatIds.filter((id) => id !== chatId));
    if (!hasWorked) {
      return;
    }
    if (!this.lifetime.destroyed && this.chatId() === chatId) {
      if (text.editor()?.markdown() === written) {
        text.clear();
      }
    } else if (draft?.content().text === written) {
      draft?.change({ text: '' });
    }
  }
}
