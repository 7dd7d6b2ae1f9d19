import { DestroyRef, Injector, Signal, computed, effect, inject, untracked } from '@angular/core';

import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { BusyIds } from '@client/core/utils/async/busy-ids';
import { takesLong } from '@client/core/utils/async/takes-long';
import { Feedback } from '@client/core/feedback/feedback';

import { ComposerText } from './composer-text';
import { ComposerEnclosures } from './enclosures/composer-enclosures';
import { COMPOSER_DIRECTORY } from './org-composer-directory';
import { parseSlashCommand } from './suggestions/command-suggestions';
import { ChatDraft } from '../screen-state/drafts/chat-draft';
import { MessageDraftService } from '../screen-state/drafts/message-draft.service';

/** What commands have to know of their composer. */
export interface ComposerCommandsSetting {
  readonly chatId: Signal<string | undefined>;
  readonly draft: Signal<ChatDraft | undefined>;
  readonly enclosures: ComposerEnclosures;
  /** Whether messages are written here. */
  readonly isOffered: Signal<boolean>;
  /** Whether integrations can be commanded here. In threads and edits only the client's own commands work. */
  readonly hasIntegrations: Signal<boolean>;
}

const NOT_LISTED = "Nothing was sent: the commands of apps couldn't be loaded. Please try again.";

/** How every command begins. */
const COMMAND = /^\/[\w-]+(?!\S)/;

/** The commands that a composer offers. Create it in a field: it uses `inject`. */
export class ComposerCommands {
  private readonly directory = inject(COMPOSER_DIRECTORY).slashCommands;
  private readonly isOn = inject(LaunchDarklyFacade).hasFlag(FeatureFlag.EnableBotIntegrations);
  private readonly feedback = inject(Feedback);
  private readonly lifetime = inject(DestroyRef);
  private readonly injector = inject(Injector);
  /** Chats in which a command is running. The composer may show another chat before the command is done. */
  private readonly waitingChatIds = new BusyIds();
  private readonly isWaiting = computed(() => this.waitingChatIds.has(this.setting.chatId() ?? ''));
  readonly takesLong = takesLong(this.isWaiting);

  /** The chat whose integrations can be commanded. */
  private readonly integrationsChatId = computed(() =>
    this.isOn() && this.setting.hasIntegrations() ? this.setting.chatId() : undefined,
  );

  constructor(private readonly setting: ComposerCommandsSetting) {
    effect(() => {
      const chatId = this.integrationsChatId();
      if (setting.isOffered()) {
        untracked(() => void this.directory?.load(chatId));
      }
    });
  }

  /** Undefined until the list is there. */
  private readonly listed = computed(() =>
    this.directory && this.setting.isOffered() ? this.directory.of(this.integrationsChatId()) : [],
  );
  readonly all = computed(() =>
    (this.listed() ?? []).filter(({ command, isOfClient }) =>
      isOfClient ? this.setting.enclosures.kindAddedBy(command) : this.integrationsChatId(),
    ),
  );
  /**
   * Integrations get nothing but text, so beside enclosures their commands aren't offered. The client's own add to
   * enclosures of the same kind.
   */
  readonly offered = computed(() => {
    const { enclosures } = this.setting;
    return this.all().filter(({ command, isOfClient }) => {
      const kind = isOfClient ? enclosures.kindAddedBy(command)?.kind : undefined;
      return enclosures.shown().every((enclosure) => enclosure.kind === kind);
    });
  });

  /** Runs a command of the client, which takes the place of the text. Returns whether there is such a command. */
  runOwn(command: string, text: ComposerText, rest = ''): boolean {
    const chatId = this.setting.chatId();
    const isOwn = this.offered().some((one) => one.isOfClient && one.command === command);
    // An edit has no draft of its own: what is added there goes out with the chat's next message.
    const draft = this.setting.draft() ?? (chatId && this.injector.get(MessageDraftService).of(chatId));
    if (!isOwn || !draft) {
      return false;
    }
    text.clear();
    this.setting.enclosures.runCommand(command, draft, rest);
    return true;
  }

  /**
   * Runs the command that a text consists of, instead of sending it. For integrations, the text stays until they have
   * taken it. As long as nobody knows whether the text is a command, it waits, and `submit` is called then.
   */
  tryRun(plainText: string, text: ComposerText, submit: () => void): boolean {
    const chatId = this.setting.chatId();
    if (!this.listed() && COMMAND.test(plainText)) {
      void this.submitOnceListed(text, submit);
      return true;
    }
    const meant = parseSlashCommand(plainText, this.offered());
    if (meant && this.runOwn(meant.command, text, meant.text)) {
      return true;
    }
    const { directory } = this;
    if (!meant || !chatId || !directory) {
      return false;
    }
    if (!this.isWaiting()) {
      const isDone = this.waitingChatIds.during([chatId], () =>
        directory.run(chatId, meant.command, meant.text),
      );
      void this.clearAfter(isDone, chatId, text);
    }
    return true;
  }

  /** Does nothing when the text was changed, or another chat opened, meanwhile. */
  private async submitOnceListed(text: ComposerText, submit: () => void): Promise<void> {
    const chatId = this.setting.chatId();
    if (this.isWaiting()) {
      return;
    }
    const written = text.markdown();
    await this.waitingChatIds.during([chatId ?? ''], async () =>
      this.directory?.load(this.integrationsChatId()),
    );
    if (this.lifetime.destroyed || this.setting.chatId() !== chatId || text.markdown() !== written) {
      return;
    }
    if (this.listed()) {
      submit();
    } else {
      this.feedback.showError(NOT_LISTED);
    }
  }

  /** Clears the command from the composer once it has worked, unless the text was changed meanwhile. */
  private async clearAfter(isDone: Promise<boolean>, chatId: string, text: ComposerText): Promise<void> {
    const draft = this.setting.draft();
    const written = text.finish();
    const hasWorked = await isDone;
    if (!hasWorked) {
      return;
    }
    if (!this.lifetime.destroyed && this.setting.chatId() === chatId) {
      if (text.markdown() === written) {
        text.clear();
      }
    } else if (draft?.content().text === written) {
      draft?.change({ text: '' });
    }
  }
}
