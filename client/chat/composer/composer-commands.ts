import { DestroyRef, Signal, computed, effect, inject, untracked } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';

import { ComposerText } from './composer-text';
import { COMPOSER_DIRECTORY } from './org-composer-directory';
import { parseSlashCommand } from './suggestions/command-suggestions';

/** The commands of integrations that a composer offers. Create it in a field: it uses `inject`. */
export class ComposerCommands {
  private readonly directory = inject(COMPOSER_DIRECTORY).slashCommands;
  private readonly isOn = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableBotIntegrations);
  private readonly lifetime = inject(DestroyRef);
  private isRunning = false;

  /** Without a chat id no commands are offered. */
  constructor(private readonly chatId: Signal<string | undefined>) {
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
    if (!this.isRunning) {
      this.isRunning = true;
      // The text is cleared only if the composer still shows the same chat and text when the command has run.
      const isStill = () =>
        !this.lifetime.destroyed && this.chatId() === chatId && text.editor()?.plainText() === plainText;
      void this.directory
        .run(chatId, meant.command, meant.text)
        .then((isDone) => isDone && isStill() && text.clear())
        .finally(() => (this.isRunning = false));
    }
    return true;
  }
}
