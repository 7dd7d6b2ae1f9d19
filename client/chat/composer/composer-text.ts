import {
  ApplicationRef,
  DestroyRef,
  ElementRef,
  Signal,
  effect,
  inject,
  linkedSignal,
  signal,
  untracked,
} from '@angular/core';

import { EditTarget } from '@client/core/desktop-bridge/edit-target';
import { FirstScreen } from '@client/core/first-screen/first-screen';
import { importAgain } from '@client/core/utils/async/import-again';

import { withTypedText } from '../format/escapes';
import { MessageFormatConverter } from '../format/message-format-converter';
import { ReaderContext } from '../format/message-format.types';
import { EarlyTextComponent } from './early-text.component';
import type { ComposerEditor, ComposerEditorHooks } from './editor/composer-editor';
import type { SelectionFormats } from './editor/formats';
import type { SuggestionSearch } from './suggestions/suggestion-sources';

const EDITOR_RETRY_MS = 3000;

/** What a `ComposerText` needs from the composer around it. */
export interface ComposerTextSetting {
  readonly box: Signal<ElementRef<HTMLElement>>;
  /** Stands in the box until the editor has loaded. */
  readonly earlyText: Signal<EarlyTextComponent | undefined>;
  /** The text to begin with. Read once, since the parent may feed every reported change back into it. */
  readonly firstText: Signal<string>;
  readonly placeholder: Signal<string>;
  readonly readerContext: Signal<ReaderContext>;
  readonly search: SuggestionSearch;
  /** Called for each change that the person makes. */
  readonly changed: (text: string) => void;
  readonly hooks: Pick<
    ComposerEditorHooks,
    'enterBreaksLine' | 'submit' | 'keyPressed' | 'emojiFor' | 'linkClicked' | 'imagePasted' | 'isEnclosed'
  >;
}

/**
 * What is written in a composer: in a plain field at first, then in the editor that takes its place. Create
 * it in a field: it uses `inject`.
 */
export class ComposerText {
  private readonly app = inject(ApplicationRef);
  private readonly lifetime = inject(DestroyRef);
  private readonly editTarget = inject(EditTarget);
  private readonly firstScreen = inject(FirstScreen);

  private readonly loadedEditor = signal<ComposerEditor | undefined>(undefined);
  readonly editor = this.loadedEditor.asReadonly();
  readonly isFocused = signal(false);
  readonly isBlank = signal(true);
  readonly selection = signal<SelectionFormats>({ formats: [], headingLevel: 0 });

  private readonly givenText = linkedSignal<string, string>({
    source: () => this.setting.firstText(),
    computation: (text, before) => before?.value ?? text,
  });
  /** The text that the editor shows once it has loaded. */
  private readonly textToShow = linkedSignal(this.givenText);
  private waitingForEditor: ((editor: ComposerEditor) => void)[] = [];
  /** The first text as the editor writes it, which tells whether anything has been changed. */
  private initialText = '';
  /** The text as it was loaded, or as it was last reported to `changed`. */
  private currentText = '';

  constructor(private readonly setting: ComposerTextSetting) {
    this.lifetime.onDestroy(() => this.editor()?.destroy());
    effect(() => {
      setting.placeholder();
      // A command may have been typed before the list of them is there.
      setting.search.offersSlashCommands('/');
      const editor = this.editor();
      untracked(() => editor?.refresh());
    });
    effect(() => {
      const context = setting.readerContext();
      untracked(() => this.refreshNames(context));
    });
  }

  markdown(): string {
    const early = this.setting.earlyText()?.text() ?? '';
    return this.editor()?.markdown() ?? withTypedText(this.textToShow(), early);
  }

  plainText(): string {
    const early = this.setting.earlyText()?.text() ?? '';
    return this.editor()?.plainText() ?? (this.textBefore() + early).trim();
  }

  /** The loaded text as plain text, which the early field shows in front of what is typed. */
  textBefore(): string {
    return MessageFormatConverter.markdownToString(this.textToShow(), this.setting.readerContext());
  }

  /** Puts another text in without reporting a change. */
  replace(text: string): void {
    const editor = this.editor();
    if (editor) {
      this.load(editor, text);
    } else {
      this.textToShow.set(text);
      this.setting.earlyText()?.clear();
    }
  }

  clear(): void {
    this.replace('');
    this.tell('');
  }

  tell(text: string): void {
    this.currentText = text;
    this.setting.changed(text);
  }

  /** Gives the text that goes out, and reports it first if the last change hasn't been reported yet. */
  finish(): string {
    const text = this.markdown();
    if (text !== this.currentText) {
      this.tell(text);
    }
    return text;
  }

  hasChange(): boolean {
    const editor = this.editor();
    if (!editor) {
      return !!this.setting.earlyText()?.text();
    }
    return this.initialText ? editor.markdown() !== this.initialText : !editor.isOneEmptyBlock;
  }

  focus(keepsCaret = false): void {
    // Views call this a moment later, when the composer may be gone.
    if (this.lifetime.destroyed) {
      return;
    }
    const editor = this.editor();
    if (editor && keepsCaret) {
      editor.focus();
    } else if (editor) {
      editor.focusEnd();
    } else {
      this.setting.earlyText()?.focus();
    }
  }

  whenReady(run: (editor: ComposerEditor) => void): void {
    const editor = this.editor();
    if (editor) {
      run(editor);
    } else {
      this.waitingForEditor.push(run);
    }
  }

  async loadEditor(): Promise<void> {
    await this.firstScreen.idle();
    if (this.lifetime.destroyed) {
      return;
    }
    const loaded = await importAgain(() => import('./editor/composer-editor')).catch(() => undefined);
    if (this.lifetime.destroyed) {
      return;
    }
    if (!loaded) {
      // The editor couldn't be loaded, as without a connection: what is typed stays in the early field until
      // a later try.
      setTimeout(() => void this.loadEditor(), EDITOR_RETRY_MS);
      return;
    }
    const { box, search, earlyText } = this.setting;
    const early = await earlyText()?.take();
    if (this.lifetime.destroyed) {
      return;
    }
    const element = box().nativeElement;
    const editor = new loaded.ComposerEditor(element, this.editorHooks(), search);
    this.load(editor, this.givenText());
    this.initialText = editor.markdown();
    if (this.textToShow() !== this.givenText()) {
      this.load(editor, this.textToShow());
    }
    this.loadedEditor.set(editor);
    if (early?.text) {
      editor.insertText(early.text);
    }
    if (early?.hadFocus) {
      editor.focusEnd();
    }
    // Takes the early field away at once: there would be two fields of one name, and clicks would go to the old one.
    this.app.tick();
    this.lifetime.onDestroy(
      this.editTarget.registerEditableTarget(element, editor.editHandlers(), early?.field),
    );
    for (const run of this.waitingForEditor.splice(0)) {
      run(editor);
    }
  }

  private editorHooks(): ComposerEditorHooks {
    const { hooks, placeholder, readerContext } = this.setting;
    return {
      ...hooks,
      placeholder,
      readerContext,
      changed: (editor) => {
        this.follow(editor);
        this.tell(editor.markdown());
      },
      selectionChanged: (editor) => this.selection.set(editor.formats()),
      focusChanged: (isFocused) => this.isFocused.set(isFocused),
    };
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

  /**
   * Gives mentions the current names. That somebody was renamed after the text was loaded is no change of the
   * text.
   */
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
