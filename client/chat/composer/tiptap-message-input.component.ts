import {
  Component,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  output,
  untracked,
  viewChild,
} from '@angular/core';

import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { EmbeddedPage } from '@client/core/environment/embedded-page';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { Send_Fill } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import { ReaderContext } from '../format/message-format.types';
import { ComposerCommands } from './composer-commands';
import { ComposerEmojiService } from './composer-emoji.service';
import { ComposerMenuComponent } from './composer-menu.component';
import { ComposerStatusComponent } from './composer-status.component';
import { ComposerText } from './composer-text';
import { ControlKey } from './control-key';
import { EarlyTextComponent } from './early-text.component';
import { ComposerEnclosures, OwnEnclosures } from './enclosures/composer-enclosures';
import { EnclosuresComponent } from './enclosures/enclosures.component';
import { COMPOSER_DIRECTORY } from './org-composer-directory';
import { Submission } from './submission';
import { MentionChannel } from './suggestions/channel-suggestions';
import { ComposerSearch } from './suggestions/composer-search';
import { TableHandlesComponent } from './tables/table-handles.component';
import { ComposerToolbarComponent } from './toolbar/composer-toolbar.component';
import { ComposerTools } from './toolbar/composer-tools';
import { ToolbarButton } from './toolbar/toolbar-layout';
import { TOOLS } from './toolbar/tools';
import { ChatDraft } from '../screen-state/drafts/chat-draft';

/** Where the composer stands. */
export type ComposerKind = 'channel' | 'thread' | 'edit' | 'announcement' | 'share';

/**
 * The one composer: it writes message text and hands it to the screen around, which sends it and then
 * clears the composer, so that nothing is lost when sending fails.
 */
@Component({
  selector: 'halvio-tiptap-message-input',
  imports: [
    ButtonComponent,
    ComposerMenuComponent,
    ComposerStatusComponent,
    ComposerToolbarComponent,
    EarlyTextComponent,
    EnclosuresComponent,
    LoaderComponent,
    TableHandlesComponent,
  ],
  templateUrl: './tiptap-message-input.component.html',
  styleUrl: './tiptap-message-input.component.scss',
  // The editor and its popups create their own elements, which scoped styles wouldn't reach.
  encapsulation: ViewEncapsulation.None,
  // Its two fields, the plain one and the editor, write one text.
  host: { 'data-text': '' },
})
export class TiptapMessageInputComponent {
  readonly inputType = input.required<ComposerKind>();
  readonly placeholder = input('Type a message...');
  /** Who, and which channels, can be mentioned. */
  readonly userIds = input<readonly string[]>([]);
  readonly mentionChannels = input<readonly MentionChannel[]>([]);
  readonly enableGroupMentions = input(false, { transform: booleanAttribute });
  /** The chat that is written to. */
  readonly channelId = input<string>();
  /** Holds what goes out with the text; without one nothing can be attached. */
  readonly draft = input<ChatDraft>();
  /** What goes out with a text that belongs to no chat, and so has no draft. */
  readonly ownEnclosures = input<OwnEnclosures>();
  /** The chat whose groups can be mentioned, if that isn't `channelId`. */
  readonly mentionGroupsChannelId = input<string>();
  readonly replyToUserId = input<string>();
  readonly replyToIsSystemMessage = input(false);
  readonly replyToIsCallMessage = input(false);
  readonly replyToIntegrationName = input<string>();
  readonly externalMemberCount = input(0);
  readonly editingExisting = input(false, { transform: booleanAttribute });
  readonly includeEditButtons = input(false, { transform: booleanAttribute });
  readonly showMentionsButton = input(true);
  readonly canSubmit = input(true);
  /** An earlier message is still being sent. */
  readonly isSending = input(false);
  /** Emits pasted images through `handleFileUpload`. */
  readonly enableFileUpload = input(false);

  /** The text to begin with. Read once, when the composer is shown. */
  readonly messageText = input('');
  /** Every change that the person makes, also one that restores an earlier text. */
  readonly messageTextChange = output<string>();

  readonly submitMessage = output<string>();
  readonly controlKeyEntered = output<ControlKey>();
  readonly handleFileUpload = output<File[]>();
  readonly cancelReply = output();
  readonly endEditMode = output();

  private readonly directory = inject(COMPOSER_DIRECTORY);
  private readonly emoji = inject(ComposerEmojiService);
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly firstScreen = inject(FirstScreen);
  private readonly isEmbedded = inject(EmbeddedPage);
  private readonly hasGroups = this.flags.hasFlag(FeatureFlag.EnableUserGroups);
  protected readonly hasTablesAndHeadings = this.flags.hasFlag(FeatureFlag.EnableMarkdownTablesAndHeadings);
  protected readonly hasNoSpellcheck = this.flags.hasFlag(FeatureFlag.DisableNativeSpellcheck);
  /** Only the desktop app needs a menu for right clicks; browsers have their own. */
  protected readonly isDesktop = inject(ElectronServiceBus).isElectronApp;
  protected readonly icons = { Send_Fill };

  private readonly editorBox = viewChild.required<ElementRef<HTMLElement>>('editorBox');
  private readonly earlyText = viewChild(EarlyTextComponent);

  protected readonly sendsByButton = computed(() => ['channel', 'thread'].includes(this.inputType()));
  protected readonly enclosures = new ComposerEnclosures(this.draft, this.ownEnclosures);
  private readonly commands = new ComposerCommands({
    chatId: this.channelId,
    draft: this.draft,
    enclosures: this.enclosures,
    isOffered: computed(() => !['announcement', 'share'].includes(this.inputType())),
    hasIntegrations: computed(() => this.inputType() === 'channel' && !this.editingExisting()),
  });
  private readonly search = new ComposerSearch(this.directory, this.emoji, {
    userIds: this.userIds,
    channels: this.mentionChannels,
    offersBroadcasts: this.enableGroupMentions,
    groupsChatId: computed(() =>
      this.hasGroups() && this.inputType() !== 'announcement'
        ? (this.mentionGroupsChannelId() ?? this.channelId())
        : undefined,
    ),
    commands: this.commands.offered,
    runCommand: (command) => this.commands.runOwn(command, this.text),
  });
  protected readonly text: ComposerText = new ComposerText({
    box: this.editorBox,
    earlyText: this.earlyText,
    firstText: this.messageText,
    placeholder: this.placeholder,
    readerContext: computed((): ReaderContext => ({
      usersMap: this.directory.people(),
      channelResolutions: this.directory.channelResolutions(),
      emojiLookup: this.emoji.lookup,
    })),
    search: this.search,
    changed: (text) => this.messageTextChange.emit(text),
    hooks: {
      enterBreaksLine: () => this.enterBreaksLine(),
      submit: () => this.submission.submit(),
      keyPressed: (key) => this.controlKeyEntered.emit(key),
      emojiFor: (emoticon) => this.emoji.forEmoticon(emoticon),
      linkClicked: (editor, link) => void this.tools.openLinkDialog(editor, link),
      imagePasted: (image) => {
        if (this.enableFileUpload()) {
          this.handleFileUpload.emit([image]);
        }
        return this.enableFileUpload();
      },
      isEnclosed: (dropped) => this.enclosures.isTaken(dropped),
    },
  });
  protected readonly tools = new ComposerTools(this.text);
  protected readonly submission = new Submission(this.text, this.enclosures, this.commands, {
    isAllowed: this.canSubmit,
    isEdit: this.editingExisting,
    submitting: () => this.controlKeyEntered.emit('Enter'),
    submit: (text) => this.submitMessage.emit(text),
  });

  protected readonly isEmpty = computed(() => this.text.isBlank() && this.enclosures.shown().length === 0);
  /**
   * The button shows progress only while the composer is empty: once something new is typed, it sends that.
   * Only a command stays in the composer until it is done.
   */
  protected readonly showsSending = computed(
    () => (this.isSending() && this.isEmpty()) || this.commands.takesLong(),
  );
  protected readonly toolbarButtons = computed(() =>
    [...TOOLS.keys()].filter((key) => {
      switch (key) {
        case 'attach':
          return this.enclosures.tools().length > 0;
        case 'mention':
          return this.showMentionsButton();
        case 'commands':
          return this.commands.all().length > 0;
        case 'heading':
        case 'table':
          return this.hasTablesAndHeadings();
        default:
          return true;
      }
    }),
  );
  protected readonly disabledButtons = computed((): ToolbarButton[] =>
    this.text.isBlank() && this.commands.offered().length > 0 ? [] : ['commands'],
  );

  protected readonly replyLabel = computed(() => {
    if (this.replyToIsCallMessage()) {
      return 'call message';
    }
    if (this.replyToIsSystemMessage()) {
      return 'system message';
    }
    const userId = this.replyToUserId();
    // A deleted person gets a name as well: without the pill nobody would see that this is a reply, nor could
    // they cancel it.
    const person = userId && (this.directory.people().get(userId)?.displayName ?? 'Deleted User');
    return this.replyToIntegrationName() ?? (person || undefined);
  });

  constructor() {
    afterNextRender(() => {
      if (!['announcement', 'share'].includes(this.inputType())) {
        this.takeFocus();
      }
      void this.text.loadEditor();
    });
    this.goOnAfterAttaching();
  }

  /** The current text as it is stored in messages. */
  getSerializedContent(): string {
    return this.text.markdown();
  }

  /** Puts another text in, a draft say, without reporting a change. */
  setSerializedContent(text: string): void {
    this.text.replace(text);
  }

  /**
   * Takes the focus, but not from an open dialog or menu: what somebody types there would end in a message. Nobody has
   * chosen the first chat of a page just now, so whoever has opened a side panel meanwhile stays there, too.
   */
  takeFocus(): void {
    const panels = this.firstScreen.isLoading() ? ', .side-panel, .vyn-aside-trigger:not(main *)' : '';
    const holder = document.activeElement?.closest(`.cdk-overlay-container${panels}`);
    if (!holder || holder.contains(this.editorBox().nativeElement)) {
      this.setFocus();
    }
  }

  /** In a frame of another site only while people are using it: they may be writing in the page around it. */
  setFocus(keepsCaret = false): void {
    if (!this.isEmbedded || document.hasFocus()) {
      this.text.focus(keepsCaret);
    }
  }

  isFocused(): boolean {
    return this.text.isFocused();
  }

  clearText(): void {
    this.text.clear();
  }

  /** Whether something would be lost if the composer went away. */
  hasChange(): boolean {
    return this.text.hasChange();
  }

  /** Whoever has attached something with the paper clip goes on writing. With the last file the clip gets disabled. */
  private goOnAfterAttaching(): void {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    let before = { draft: this.draft(), count: 0 };
    effect(() => {
      const now = { draft: this.draft(), count: this.enclosures.shown().length };
      const isMore = now.draft === before.draft && now.count > before.count;
      before = now;
      const { activeElement } = document;
      if (isMore && (activeElement === document.body || host.contains(activeElement))) {
        untracked(() => this.setFocus());
      }
    });
  }

  /** Sends what was typed before the editor has loaded, since the person may go on to another chat by then. */
  protected submitEarly(enter: Event): void {
    if (!this.enterBreaksLine()) {
      enter.preventDefault();
      this.submission.submit();
    }
  }

  private enterBreaksLine(): boolean {
    return this.inputType() === 'announcement' || this.emojiPanel.panelIsShown();
  }

  protected removeEnclosure(id: string): void {
    this.enclosures.remove(id);
    this.setFocus();
  }
}
