import { Editor, Node as TiptapNode } from '@tiptap/core';
import { Placeholder } from '@tiptap/extensions';
import { Fragment, Node, Slice } from '@tiptap/pm/model';
import { StarterKit } from '@tiptap/starter-kit';

import type { MentionMatch } from '../mentions/mention-match';
import {
  CHIP,
  ZERO_WIDTH_SPACE,
  chipContent,
  chipsIn,
  contentWith,
  sameChips,
  searchStart,
  searchText,
  typedText,
} from './chip-document';
import { createChipNode } from './chip-node';

export interface ChipEditorHooks {
  placeholder(): string;
  findById(id: string): MentionMatch | undefined;
  /** Returns whether the key has been handled, so that the editor ignores it. */
  keyPressed(event: KeyboardEvent): boolean;
  updated(): void;
  focused(): void;
  blurred(): void;
}

/** The rich-text editor of a chip list: one paragraph of chips and text. Its code is loaded separately. */
export class ChipEditor {
  private readonly editor: Editor;

  constructor(element: HTMLElement, hooks: ChipEditorHooks) {
    this.editor = new Editor({
      element,
      extensions: [
        StarterKit.configure({
          blockquote: false,
          bold: false,
          bulletList: false,
          code: false,
          codeBlock: false,
          document: false,
          hardBreak: false,
          heading: false,
          horizontalRule: false,
          italic: false,
          link: false,
          listItem: false,
          listKeymap: false,
          orderedList: false,
          strike: false,
          trailingNode: false,
          underline: false,
        }),
        OneParagraph,
        createChipNode((id) => hooks.findById(id)),
        Placeholder.configure({ placeholder: () => hooks.placeholder() }),
      ],
      editorProps: {
        handleKeyDown: (_, event) =>
          hooks.keyPressed(event) || (event.key === 'Backspace' && this.removeChipAtCaret()),
        transformPasted: inOneLine,
      },
      onUpdate: () => hooks.updated(),
      onFocus: () => hooks.focused(),
      onBlur: () => {
        this.markChipAtCaret(false);
        hooks.blurred();
      },
      onSelectionUpdate: () => this.markChipAtCaret(true),
    });
  }

  get dom(): HTMLElement {
    return this.editor.view.dom;
  }

  get caret(): number {
    return this.editor.state.selection.from;
  }

  caretRectangle(): { left: number; top: number; bottom: number } {
    return this.editor.view.coordsAtPos(this.caret);
  }

  chips(): MentionMatch[] {
    return chipsIn(this.editor.state.doc);
  }

  search(): string {
    return searchText(this.editor.state.doc, this.caret);
  }

  /** Shows these chips and keeps the text that is being typed. Does nothing if they are shown already. */
  show(chips: readonly MentionMatch[]): void {
    if (sameChips(this.chips(), chips)) {
      return;
    }
    this.editor
      .chain()
      // "Undo" would remove people whom nobody has chosen here.
      .setMeta('addToHistory', false)
      .setContent(contentWith(chips, this.editor.state.doc), { emitUpdate: false })
      .run();
    if (this.editor.isFocused) {
      this.focus();
    }
  }

  /** Replaces the search text by the chosen chip. */
  insert(chip: MentionMatch): void {
    const start = searchStart(this.editor.state.doc, this.caret);
    const chain = this.editor.chain();
    if (this.caret > start) {
      chain.deleteRange({ from: start, to: this.caret });
    }
    chain.insertContentAt(start, chipContent(chip)).run();
    this.focus();
  }

  /** At once: a moment later the person may have gone on to another field. */
  focus(): void {
    const { state, view, commands } = this.editor;
    // The last place in the only paragraph.
    commands.setTextSelection(state.doc.content.size - 1);
    view.focus();
  }

  setEditable(isEditable: boolean): void {
    this.editor.setEditable(isEditable, false);
  }

  destroy(): void {
    this.editor.destroy();
  }

  /** Removes the chip before the caret and the invisible character after it with one Backspace. */
  private removeChipAtCaret(): boolean {
    const { doc, selection } = this.editor.state;
    const start = searchStart(doc, this.caret);
    if (!selection.empty || start === 1 || typedText(doc.textBetween(start, this.caret))) {
      return false;
    }
    const next = selection.$from.nodeAfter?.text?.startsWith(ZERO_WIDTH_SPACE) ? 1 : 0;
    return this.editor.commands.deleteRange({ from: start - 1, to: this.caret + next });
  }

  /** Highlights the chip that the next Backspace would remove. */
  private markChipAtCaret(hasCaret: boolean): void {
    for (const chip of this.dom.querySelectorAll('.focused')) {
      chip.classList.remove('focused');
    }
    const { $from } = this.editor.state.selection;
    const chip = hasCaret && $from.nodeBefore?.type.name === CHIP && $from.nodeBefore;
    const element = chip && this.editor.view.nodeDOM($from.pos - chip.nodeSize);
    if (element instanceof HTMLElement) {
      element.classList.add('focused');
    }
  }
}

const OneParagraph = TiptapNode.create({ name: 'doc', topNode: true, content: 'paragraph' });

/** Joins pasted lines into one. */
function inOneLine(pasted: Slice): Slice {
  const content: Node[] = [];
  pasted.content.descendants((node) => {
    if (node.isTextblock && content.length) {
      content.push(node.type.schema.text(' '));
    }
    if (node.isInline) {
      content.push(node);
    }
    return !node.isInline;
  });
  return new Slice(Fragment.from(content), 0, 0);
}
