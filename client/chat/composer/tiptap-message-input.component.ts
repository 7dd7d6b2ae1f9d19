import {
  Component,
  DestroyRef,
  ElementRef,
  ViewEncapsulation,
  afterNextRender,
  booleanAttribute,
  computed,
  effect,
  inject,
  input,
  linkedSignal,
  output,
  signal,
  untracked,
  viewChild,
} from '@angular/core';

import { EditTarget } from '@client/core/desktop-bridge/edit-target';
import { ElectronServiceBus } from '@client/core/desktop-bridge/electron-service-bus';
import { FeatureFlag } from '@client/core/flags/feature-flag';
import { LaunchDarklyFacade } from '@client/core/flags/launch-darkly.facade';
import { importAgain } from '@client/core/utils/import-again';
import { ButtonComponent } from '@client/ui-kit/button/button.component';
import { DialogService } from '@client/ui-kit/dialog/dialog.service';
import { VynEmojiService } from '@client/ui-kit/emoji/panel/vyn-emoji.service';
import { Send_Fill } from '@client/ui-kit/icons';
import { LoaderComponent } from '@client/ui-kit/loader/loader.component';

import type { LinkClickDetail } from '../format/editor/link-node';
import { MessageFormatConverter } from '../format/message-format-converter';
import { withTypedText } from '../format/escapes';
import { ReaderContext } from '../format/message-format.types';
import { ComposerEmojiService } from './composer-emoji.service';
import { ComposerMenuComponent } from './composer-menu.component';
import { ComposerStatusComponent } from './composer-status.component';
import { ControlKey } from './control-key';
import { EarlyTextComponent } from './early-text.component';
import type { ComposerEditor, ComposerEditorHooks } from './editor/composer-editor';
import type { SelectionFormats } from './editor/formats';
import { linkAddress } from './link-dialog/link-address';
import type { LinkDialogResult } from './link-dialog/quill-link-dialog.component';
import { COMPOSER_DIRECTORY } from './org-composer-directory';
import { MentionChannel } from './suggestions/channel-suggestions';
import { parseSlashCommand } from './suggestions/command-suggestions';
import { ComposerSearch } from './suggestions/composer-search';
import { ComposerToolbarComponent, ToolUse } from './toolbar/composer-toolbar.component';
import { ToolbarButton } from './toolbar/toolbar-layout';
import { TOOLS } from './toolbar/tools';

/** Where the composer stands. */
export type ComposerKind = 'channel' | 'thread' | 'edit' | 'announcement' | 'share';

/** The button that began a reply takes the focus back first. */
const REPLY_FOCUS_DELAY_MS = 200;
const EDITOR_RETRY_MS = 3000;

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
    LoaderComponent,
  ],
  templateUrl: './tiptap-message-input.component.html',
  styleUrl: './tiptap-message-input.component.scss',
  // The editor and its popups draw themselves.
  encapsulation: ViewEncapsulation.None,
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
  /** Whose groups can be mentioned, when not those of the chat. */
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
  /** Earlier words are still on their way. */
  readonly isSending = input(false);
  /** Pasted images go out through `handleFileUpload`. */
  readonly enableFileUpload = input(false);

  /** Read once, when the composer is shown. */
  readonly messageText = input('');
  /** Each change that the person who writes makes, also back to what was there before. */
  readonly messageTextChange = output<string>();

  readonly submitMessage = output<string>();
  readonly controlKeyEntered = output<ControlKey>();
  readonly handleFileUpload = output<File[]>();
  readonly cancelReply = output();
  readonly endEditMode = output();

  private readonly directory = inject(COMPOSER_DIRECTORY);
  private readonly emoji = inject(ComposerEmojiService);
  private readonly emojiPanel = inject(VynEmojiService);
  private readonly dialogs = inject(DialogService);
  private readonly flags = inject(LaunchDarklyFacade);
  private readonly hasCommands = this.flags.hasFlag(FeatureFlag.EnableBotIntegrations);
  private readonly hasGroups = this.flags.hasFlag(FeatureFlag.EnableUserGroups);
  private readonly hasHeadings = this.flags.hasFlag(FeatureFlag.EnableMarkdownTablesAndHeadings);
  protected readonly hasNoSpellcheck = this.flags.hasFlag(FeatureFlag.DisableNativeSpellcheck);

  private readonly editTarget = inject(EditTarget);
  /** Browsers have a menu for right clicks already. */
  protected readonly isDesktop = inject(ElectronServiceBus).isElectronApp;

  protected readonly icons = { Send_Fill };
  protected readonly isFocused = signal(false);
  protected readonly isBlank = signal(true);
  /** New words can follow at once: then the button is theirs. */
  protected readonly showsSending = computed(() => this.isSending() && this.isBlank());
  protected readonly selection = signal<SelectionFormats>({ formats: [], headingLevel: 0 });
  protected readonly editor = signal<ComposerEditor | undefined>(undefined);

  private readonly commands = computed(() => {
    const chatId = this.channelId();
    const isChannel = this.inputType() === 'channel' && !this.editingExisting();
    return chatId && isChannel && this.hasCommands() ? (this.directory.slashCommands?.of(chatId) ?? []) : [];
  });

  protected readonly sendsByButton = computed(() => ['channel', 'thread'].includes(this.inputType()));
  protected readonly toolbarButtons = computed(() =>
    [...TOOLS.keys()].filter((key) => {
      switch (key) {
        case 'mention':
          return this.showMentionsButton();
        case 'commands':
          return this.commands().length > 0;
        case 'heading':
          return this.hasHeadings();
        default:
          return true;
      }
    }),
  );
  protected readonly disabledButtons = computed((): ToolbarButton[] => (this.isBlank() ? [] : ['commands']));

  protected readonly replyLabel = computed(() => {
    if (this.replyToIsCallMessage()) {
      return 'call message';
    }
    if (this.replyToIsSystemMessage()) {
      return 'system message';
    }
    const userId = this.replyToUserId();
    // Without a name nobody would see that they answer, nor could they cancel it.
    const person = userId && (this.directory.people().get(userId)?.displayName ?? 'Deleted User');
    return this.replyToIntegrationName() ?? (person || undefined);
  });

  private readonly readerContext = computed((): ReaderContext => ({
    usersMap: this.directory.people(),
    channelResolutions: this.directory.channelResolutions(),
    emojiLookup: this.emoji.lookup,
  }));
  /** Only the first one counts: the screen around may hand back each change that it is told. */
  private readonly givenText = linkedSignal<string, string>({
    source: this.messageText,
    computation: (text, before) => before?.value ?? text,
  });
  /** What the editor is to show once it is there. */
  private readonly firstText = linkedSignal(this.givenText);
  protected readonly textBefore = computed(() =>
    MessageFormatConverter.markdownToString(this.firstText(), this.directory.people()),
  );

  private readonly editorBox = viewChild.required<ElementRef<HTMLElement>>('editorBox');
  private readonly earlyText = viewChild(EarlyTextComponent);
  private waitingForEditor: ((editor: ComposerEditor) => void)[] = [];
  /** What was loaded first, as the editor writes it. */
  private initialText = '';
  /** As it was loaded, or told last. */
  private currentText = '';
  private isRunningCommand = false;
  private isDestroyed = false;
  private unregisterEditor: (() => void) | undefined;

  constructor() {
    afterNextRender(() => {
      if (!['announcement', 'share'].includes(this.inputType())) {
        this.takeFocus();
      }
      void this.loadEditor();
    });
    inject(DestroyRef).onDestroy(() => {
      this.isDestroyed = true;
      this.unregisterEditor?.();
      this.editor()?.destroy();
    });
    effect(() => {
      this.placeholder();
      this.editor()?.redraw();
    });
    effect(() => {
      const context = this.readerContext();
      untracked(() => this.refreshNames(context));
    });
    effect((onCleanup) => {
      if (this.replyToUserId()) {
        const timer = setTimeout(() => this.setFocus(), REPLY_FOCUS_DELAY_MS);
        onCleanup(() => clearTimeout(timer));
      }
    });
  }

  /** What is written now. */
  getSerializedContent(): string {
    return this.editor()?.markdown() ?? withTypedText(this.firstText(), this.earlyText()?.text() ?? '');
  }

  /** Puts another text in, a draft say, without telling it as a change. */
  setSerializedContent(text: string): void {
    const editor = this.editor();
    if (editor) {
      this.load(editor, text);
    } else {
      this.firstText.set(text);
      this.earlyText()?.clear();
    }
  }

  /** Not from an open dialog or menu: what somebody types there would end in a message. */
  takeFocus(): void {
    const overlays = document.activeElement?.closest('.cdk-overlay-container');
    if (!overlays || overlays.contains(this.editorBox().nativeElement)) {
      this.setFocus();
    }
  }

  setFocus(): void {
    // Views focus it a moment later, when they may be gone.
    if (this.isDestroyed) {
      return;
    }
    const editor = this.editor();
    if (editor) {
      editor.focusEnd();
    } else {
      this.earlyText()?.focus();
    }
  }

  clearText(): void {
    this.setSerializedContent('');
    this.tell('');
  }

  /** Whether something would be lost if the composer went away. */
  hasChange(): boolean {
    const editor = this.editor();
    if (!editor) {
      return !!this.earlyText()?.text();
    }
    return this.initialText ? editor.markdown() !== this.initialText : !editor.isOneEmptyBlock;
  }

  protected submit(): void {
    const editor = this.editor();
    if (!editor) {
      return;
    }
    // An edit that changes nothing changes no address either.
    if (!this.editingExisting() || this.hasChange()) {
      editor.linkAddresses();
    }
    const text = editor.plainText();
    if (this.tryDispatchIntegrationCommand(text) || !this.canSubmit() || !(text || this.editingExisting())) {
      return;
    }
    const markdown = editor.markdown();
    if (markdown !== this.currentText) {
      this.tell(markdown);
    }
    this.controlKeyEntered.emit('Enter');
    this.submitMessage.emit(markdown);
  }

  protected handleEditSubmit(): void {
    if (this.hasChange()) {
      this.editor()?.linkAddresses();
    }
    this.submitMessage.emit(this.getSerializedContent());
  }

  protected useTool({ tool, rectangle }: ToolUse): void {
    this.whenReady((editor) => {
      if (tool.format) {
        editor.toggleFormat(tool.format);
      } else if (tool.key === 'emoji') {
        this.toggleEmojiFlyout(editor, rectangle);
      } else if (tool.key === 'mention') {
        editor.insertTrigger('@');
      } else if (tool.key === 'commands') {
        editor.insertTrigger('/');
      } else if (tool.key === 'link') {
        void this.openLinkDialog(editor);
      }
    });
  }

  protected chooseHeading(level: number): void {
    this.whenReady((editor) => editor.setHeading(level));
  }

  private toggleEmojiFlyout(editor: ComposerEditor, trigger: DOMRect): void {
    if (this.emojiPanel.panelIsShown()) {
      this.emojiPanel.hideEmojiPanel();
      return;
    }
    const insert = (emoji: Parameters<ComposerEditor['insertEmoji']>[0]) => {
      this.emojiPanel.hideEmojiPanel();
      if (!this.isDestroyed) {
        editor.insertEmoji(emoji);
      }
    };
    this.emojiPanel.showPanel(undefined, undefined, insert, true, trigger);
  }

  private async openLinkDialog(editor: ComposerEditor, existing?: LinkClickDetail): Promise<void> {
    const { QuillLinkDialogComponent } = await importAgain(
      () => import('./link-dialog/quill-link-dialog.component'),
    );
    const data = existing
      ? { url: existing.url, displayText: existing.displayText }
      : { displayText: editor.selectedText() };
    await this.dialogs.open<unknown, LinkDialogResult>(QuillLinkDialogComponent, { data }, (result) => {
      const url = linkAddress(result.url);
      if (!url || this.isDestroyed) {
        return;
      }
      const link = { url, displayText: result.displayText.trim() || url };
      if (existing) {
        editor.replaceExistingLink(existing, link);
      } else {
        editor.insertLink(link);
      }
    });
  }

  /** A command goes to its integration instead of into the chat; its text stays until that has worked. */
  private tryDispatchIntegrationCommand(text: string): boolean {
    const chatId = this.channelId();
    const meant = parseSlashCommand(text, this.commands());
    const { slashCommands } = this.directory;
    if (!meant || !chatId || !slashCommands) {
      return false;
    }
    if (!this.isRunningCommand) {
      this.isRunningCommand = true;
      void slashCommands
        .run(chatId, meant.command, meant.text)
        // Another chat, or another text, may have come meanwhile.
        .then((isDone) => isDone && this.isStill(chatId, text) && this.clearText())
        .finally(() => (this.isRunningCommand = false));
    }
    return true;
  }

  private async loadEditor(): Promise<void> {
    if (this.isDestroyed) {
      return;
    }
    const loaded = await importAgain(() => import('./editor/composer-editor')).catch(() => undefined);
    if (this.isDestroyed) {
      return;
    }
    if (!loaded) {
      // Without a connection what is typed waits where it is.
      setTimeout(() => void this.loadEditor(), EDITOR_RETRY_MS);
      return;
    }
    const search = new ComposerSearch(this.directory, this.emoji, {
      userIds: this.userIds,
      channels: this.mentionChannels,
      offersBroadcasts: this.enableGroupMentions,
      groupsChatId: computed(() =>
        this.hasGroups() && this.inputType() !== 'announcement'
          ? (this.mentionGroupsChannelId() ?? this.channelId())
          : undefined,
      ),
      commands: this.commands,
    });
    const early = await this.earlyText()?.take();
    if (this.isDestroyed) {
      return;
    }
    const editor = new loaded.ComposerEditor(this.editorBox().nativeElement, this.editorHooks(), search);
    this.load(editor, this.givenText());
    this.initialText = editor.markdown();
    if (this.firstText() !== this.givenText()) {
      this.load(editor, this.firstText());
    }
    if (early?.text) {
      editor.insertText(early.text);
    }
    if (early?.hadFocus) {
      editor.focusEnd();
    }
    this.editor.set(editor);
    this.unregisterEditor = this.editTarget.registerEditableTarget(
      this.editorBox().nativeElement,
      editor.editHandlers(),
      early?.field,
    );
    for (const run of this.waitingForEditor.splice(0)) {
      run(editor);
    }
    if (early?.text && early.isFinished && this.sendsByButton()) {
      this.submit();
    }
  }

  private editorHooks(): ComposerEditorHooks {
    return {
      placeholder: this.placeholder,
      readerContext: this.readerContext,
      enterBreaksLine: () => this.inputType() === 'announcement' || this.emojiPanel.panelIsShown(),
      submit: () => this.submit(),
      keyPressed: (key) => this.controlKeyEntered.emit(key),
      emojiFor: (emoticon) => this.emoji.forEmoticon(emoticon),
      changed: (editor) => {
        this.follow(editor);
        this.tell(editor.markdown());
      },
      selectionChanged: (editor) => this.selection.set(editor.formats()),
      focusChanged: (isFocused) => this.isFocused.set(isFocused),
      linkClicked: (editor, link) => void this.openLinkDialog(editor, link),
      imagePasted: (image) => {
        if (this.enableFileUpload()) {
          this.handleFileUpload.emit([image]);
        }
        return this.enableFileUpload();
      },
    };
  }

  protected tell(text: string): void {
    this.currentText = text;
    this.messageTextChange.emit(text);
  }

  private isStill(chatId: string, text: string): boolean {
    return !this.isDestroyed && this.channelId() === chatId && this.editor()?.plainText() === text;
  }

  private whenReady(run: (editor: ComposerEditor) => void): void {
    const editor = this.editor();
    if (editor) {
      run(editor);
    } else {
      this.waitingForEditor.push(run);
    }
  }

  private load(editor: ComposerEditor, text: string): void {
    editor.load(text);
    this.currentText = text;
    this.follow(editor);
  }

  private follow(editor: ComposerEditor): void {
    this.isBlank.set(editor.plainText() === '');
    this.selection.set(editor.formats());
  }

  /** Somebody may be known, or have another name, only after the text was loaded: that is no change. */
  private refreshNames(context: ReaderContext): void {
    const editor = this.editor();
    if (!editor) {
      return;
    }
    const isUnchanged = !this.hasChange();
    editor.refreshLabels(context);
    if (isUnchanged) {
      this.initialText = editor.markdown();
    }
  }
}
