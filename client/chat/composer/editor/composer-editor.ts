import { Editor, JSONContent } from '@tiptap/core';
import { Placeholder } from '@tiptap/extensions';
import { Node } from '@tiptap/pm/model';
import { EditorState, Selection, TextSelection } from '@tiptap/pm/state';

import type { EditHandlers } from '@client/core/desktop-bridge/edit-target';
import { UrlUtils } from '@client/core/utils/web/url-utils';
import { pasteFromClipboard } from '@client/ui-kit/context-menu/paste-from-clipboard';
import type {
  ColumnAlignment,
  TableCommand,
} from '@client/ui-kit/context-menu/table-context-items.component';
import { EmojiRecord } from '@client/ui-kit/emoji/emoji-record';

import { LINK_CLICK, LinkAttributes, LinkClickDetail } from '../../format/editor/link-node';
import { linkifyDocument } from '../../format/editor/linkify';
import { serializeEditorToMarkdown } from '../../format/editor/markdown-writer';
import { messageDocument } from '../../format/editor/message-document';
import { cleanPastedHtml, holdsText, parsePastedText } from '../../format/editor/paste-cleanup';
import { readMessage } from '../../format/editor/read-message';
import { refreshMentionLabels } from '../../format/editor/refresh-mention-labels';
import { MessageFormatConverter } from '../../format/message-format-converter';
import { ReaderContext } from '../../format/message-format.types';
import { SuggestionSearch, suggestionExtensions } from '../suggestions/suggestion-sources';
import { AutoCode } from './auto-code';
import { BlockRules } from './block-rules';
import { emojiAttributes, replaceEmoticonsWithEmoji } from './emoticons';
import { Format, SelectionFormats, selectionFormats, setHeading, toggleFormat } from './formats';
import { insertAsStep } from './insert-as-step';
import { KeyboardHooks, composerKeyboard } from './keyboard';
import { isPastedUrl } from './pasted-url';
import { PlainSigns } from './plain-signs';
import { readCaret } from './read-caret';
import { textOf } from './spell-out';
import { applyTableCommand, columnAlignmentAt, containsTable, insertTable } from './tables';

export interface ComposerEditorHooks extends KeyboardHooks {
  placeholder(): string;
  readerContext(): ReaderContext;
  emojiFor(emoticon: string): Promise<EmojiRecord | undefined>;
  /** The text was changed by the person who writes. */
  changed(editor: ComposerEditor): void;
  selectionChanged(editor: ComposerEditor): void;
  focusChanged(isFocused: boolean): void;
  linkClicked(editor: ComposerEditor, link: LinkClickDetail): void;
  /** Returns whether the image was taken. If not, the text that was copied with it is pasted. */
  imagePasted(image: File): boolean;
  /** Whether what is dropped goes out beside the text, so that nothing of it belongs into the text. */
  isEnclosed(dropped: DataTransfer): boolean;
}

/** The rich-text editor of the composer. It comes with a chunk of its own. */
export class ComposerEditor {
  private readonly editor: Editor;
  /** The text that was put in last, and its document. */
  private loaded: { readonly text: string; readonly doc: Node } | undefined;

  constructor(
    element: HTMLElement,
    private readonly hooks: ComposerEditorHooks,
    search: SuggestionSearch,
  ) {
    this.editor = new Editor({
      element,
      extensions: [
        ...messageDocument(() => hooks.readerContext()),
        Placeholder.configure({ placeholder: () => hooks.placeholder() }),
        AutoCode,
        BlockRules,
        PlainSigns,
        ...suggestionExtensions(search),
        composerKeyboard(hooks),
      ],
      // What is pasted stays as it is: code is full of characters that look like formatting.
      enablePasteRules: false,
      editorProps: {
        attributes: () => ({
          class: 'halvio-message-text',
          'aria-label': hooks.placeholder(),
          'aria-multiline': 'true',
        }),
        transformPastedHTML: cleanPastedHtml,
        clipboardTextParser: (text, $context) => parsePastedText(text, $context.doc.type.schema),
        handlePaste: (_view, event) => this.paste(event),
        handleDrop: (_view, { dataTransfer }) => !!dataTransfer && hooks.isEnclosed(dataTransfer),
        handleDOMEvents: {
          [LINK_CLICK]: (_view: unknown, event: Event) =>
            hooks.linkClicked(this, (event as CustomEvent<LinkClickDetail>).detail),
        },
      },
      onUpdate: ({ transaction }) => {
        if (transaction.getMeta('paste')) {
          this.holdCaret();
        }
        this.startUnformatted();
        hooks.changed(this);
        // Undo brings the characters of an emoticon back: they must not become an emoji again.
        if (!transaction.getMeta('history$')) {
          void replaceEmoticonsWithEmoji(this.editor, (text) => hooks.emojiFor(text));
        }
      },
      // A format that is chosen without a selection is only stored for the next character; the tool bar shows
      // it too.
      onTransaction: ({ transaction }) => {
        if (transaction.selectionSet || transaction.storedMarksSet) {
          hooks.selectionChanged(this);
        }
      },
      onFocus: () => hooks.focusChanged(true),
      onBlur: () => hooks.focusChanged(false),
    });
    element.addEventListener('contextmenu', () => readCaret(this.editor.view));
  }

  get isOneEmptyBlock(): boolean {
    const { doc } = this.editor.state;
    return doc.childCount === 1 && !doc.firstChild?.content.size;
  }

  /**
   * Gives back the loaded text while nothing is changed: other clients may write the same content
   * differently.
   */
  markdown(): string {
    return this.isAsLoaded && this.loaded
      ? this.loaded.text
      : serializeEditorToMarkdown(this.editor).replace(/[\n\u200B]+$/, '');
  }

  get isAsLoaded(): boolean {
    return this.loaded?.doc.eq(this.editor.state.doc) ?? false;
  }

  plainText(): string {
    return this.editor.getText().replaceAll('\u200B', '').trim();
  }

  /** Replaces everything; undo doesn't lead back to the text of before. */
  load(text: string): void {
    const { view, schema } = this.editor;
    const doc = text ? readMessage(text, schema, this.hooks.readerContext()) : undefined;
    const state = EditorState.create({ doc, schema, plugins: view.state.plugins });
    view.updateState(state.apply(state.tr.setSelection(Selection.atEnd(state.doc))));
    // Text in the older format always counts as changed, so that it is written anew as markdown.
    const isOurs = MessageFormatConverter.detectFormat(text) === 'markdown';
    this.loaded = isOurs ? { text, doc: view.state.doc } : undefined;
  }

  /** People and channels may have got other names since the text was written. */
  refreshLabels({ usersMap, channelResolutions = new Map() }: ReaderContext): void {
    const { isAsLoaded, loaded } = this;
    refreshMentionLabels(this.editor, usersMap, channelResolutions);
    this.loaded = isAsLoaded && loaded ? { ...loaded, doc: this.editor.state.doc } : undefined;
  }

  linkAddresses(): void {
    linkifyDocument(this.editor);
  }

  /** What the desktop's edit commands mean here. */
  editHandlers(): EditHandlers {
    const { editor } = this;
    return {
      undo: () => editor.commands.undo(),
      redo: () => editor.commands.redo(),
      selectAll: () => editor.commands.selectAll(),
      paste: () => void pasteFromClipboard(editor.view.dom),
    };
  }

  /** Adds plain text where the caret is. */
  insertText(text: string): void {
    this.editor.view.pasteText(text);
  }

  /** Writes a character that opens suggestions, with the blank that it needs before it. */
  insertTrigger(character: string): void {
    const { $from } = this.editor.state.selection;
    const before = $from.parent.textBetween(0, $from.parentOffset, '\n', '\uFFFC');
    this.insert(/\S$/.test(before) ? ` ${character}` : character);
  }

  insertEmoji(emoji: EmojiRecord): void {
    this.insert({ type: 'halvioEmoji', attrs: emojiAttributes(emoji) });
  }

  selectedText(): string {
    const { from, to } = this.editor.state.selection;
    return this.editor.state.doc.textBetween(from, to, ' ', textOf).replace(/\s+/g, ' ').trim();
  }

  /** Takes the place of what is selected, but not of the blank behind it: a double click may select that too. */
  insertLink(link: LinkAttributes): void {
    const { from, to } = this.editor.state.selection;
    const text = this.editor.state.doc.textBetween(from, to, '\uFFFC', '\uFFFC');
    const range = text.trim()
      ? { from: from + text.search(/\S/), to: to - text.length + text.trimEnd().length }
      : { from, to };
    insertAsStep(this.editor, range, { type: 'halvioLink', attrs: link });
  }

  /** Does nothing when the link has been deleted meanwhile. */
  replaceExistingLink(existing: LinkClickDetail, link: LinkAttributes): void {
    const { doc, tr } = this.editor.state;
    const isSame = (position: number) => {
      const node = position < doc.content.size ? doc.nodeAt(position) : null;
      return node?.type.name === 'halvioLink' && node.attrs['url'] === existing.url;
    };
    let position = isSame(existing.pos) ? existing.pos : -1;
    doc.descendants((_node, start) => {
      position = position < 0 && isSame(start) ? start : position;
    });
    if (position >= 0) {
      tr.setNodeMarkup(position, undefined, { ...link });
      // The caret goes behind the link, where the person writes on.
      this.editor.view.dispatch(tr.setSelection(TextSelection.create(tr.doc, position + 1)));
      this.editor.view.focus();
    }
  }

  formats(): SelectionFormats {
    return selectionFormats(this.editor);
  }

  toggleFormat(format: Format): void {
    toggleFormat(this.editor, format);
  }

  setHeading(level: number): void {
    setHeading(this.editor, level);
  }

  insertTable(): void {
    insertTable(this.editor);
  }

  /** Works at the caret, or at the given cell. */
  applyTableCommand(command: TableCommand, cell?: Element): void {
    applyTableCommand(this.editor, command, cell);
  }

  get containsTable(): boolean {
    return containsTable(this.editor.state.doc);
  }

  columnAlignmentAt(cell: Element): ColumnAlignment | null {
    return columnAlignmentAt(this.editor, cell);
  }

  /** Gives the focus back to the text without moving the caret. */
  focus(): void {
    this.editor.view.focus();
  }

  /** At once: the editor's own command waits for the next frame, and keys before that would be lost. */
  focusEnd(): void {
    const { view } = this.editor;
    view.focus();
    view.dispatch(view.state.tr.setSelection(Selection.atEnd(view.state.doc)).scrollIntoView());
  }

  /** Draws the placeholder and the label again, and looks for suggestions again: they come from outside of the editor. */
  refresh(): void {
    const { view } = this.editor;
    view.dispatch(view.state.tr);
  }

  destroy(): void {
    this.editor.destroy();
  }

  /** After everything has been deleted, new text doesn't take over the old formats. */
  private startUnformatted(): void {
    const { tr, storedMarks } = this.editor.state;
    if (storedMarks && this.isOneEmptyBlock) {
      this.editor.view.dispatch(tr.setStoredMarks(null));
    }
  }

  /** In Chromium a caret that only shows behind a table pasted into an empty text still writes before it. */
  private holdCaret(): void {
    const { view, state } = this.editor;
    if (view.hasFocus()) {
      const { node, offset } = view.domAtPos(state.selection.head);
      getSelection()?.collapse(node, offset);
    }
  }

  private insert(content: JSONContent | string): void {
    const { from, to } = this.editor.state.selection;
    insertAsStep(this.editor, { from, to }, content);
  }

  private paste({ clipboardData }: ClipboardEvent): boolean {
    const image = [...(clipboardData?.files ?? [])].find(({ type }) => type.startsWith('image/'));
    // Spreadsheets add a picture of the cells to their text.
    if (image && !holdsText(clipboardData?.getData('text/html') ?? '') && this.hooks.imagePasted(image)) {
      return true;
    }
    const text = clipboardData?.getData('text/plain').trim() ?? '';
    const displayText = this.selectedText();
    const isCode = this.editor.state.selection.$from.parent.type.spec.code;
    if (!displayText || isCode || !isPastedUrl(text)) {
      return false;
    }
    this.insertLink({ url: UrlUtils.normalizeUrl(text), displayText });
    return true;
  }
}
