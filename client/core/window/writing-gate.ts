import { DOCUMENT, DestroyRef, Service, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { fromEvent, merge } from 'rxjs';

import { EventUtils } from '../utils/event-utils';

/** After so long without a key nobody is in the middle of a sentence any more. */
const PAUSE_MS = 2000;

const TEXT_FIELDS =
  'textarea, [contenteditable="true"], input:not([type=checkbox], [type=radio], [type=range], [type=color], [type=file])';
/** What letters, a blank or Enter change or operate. */
const CONTROLS = 'input, textarea, [contenteditable="true"], button, [role="button"], a';
/** All others write, or belong to the writing: keyboards have many that compose a letter or change the script. */
const LEADING_KEYS = /^(Tab|Escape|Arrow.+|Home|End|Page.+|ContextMenu|F\d+|Browser.+)$/;
/** Together with Ctrl or Cmd they paste, undo, format or delete a word, or are only the beginning of a command. */
const EDITING_KEYS = /^([abciuvxyz]|Backspace|Delete|Insert|Shift|Control|Alt|AltGraph|Meta)$/i;

interface Sentence {
  readonly field: HTMLElement;
  /** The text that the field writes. A composer may go on with another one. */
  readonly text: unknown;
  /** The uppermost dialog when the person began to write. */
  readonly dialog: Element | undefined;
  /** Enter was pressed, and nothing was written since. */
  readonly isSent?: boolean;
}

/**
 * Keeps sentences whole. The page changes by itself all the time; what somebody is writing meanwhile reaches one field, or
 * none. Until they lead the keyboard elsewhere, each `focus()` for something else waits.
 *
 * Fields within elements of the same `data-text` write the same text. Where it is empty, the element has a text of its own.
 */
@Service()
export class WritingGate {
  private readonly document = inject(DOCUMENT);
  private sentence: Sentence | undefined;
  private waiting: { readonly element: HTMLElement; readonly focus: () => void } | undefined;
  private pause: ReturnType<typeof setTimeout> | undefined;
  /** What the person has led to hasn't shown yet. */
  private isAwaited = false;

  /** Call it in the constructor of the root component. The gate goes when that is destroyed. */
  install(): void {
    const { prototype } = HTMLElement;
    const { focus } = prototype;
    const ask = this.ask.bind(this);
    prototype.focus = function (options) {
      ask(this, () => focus.call(this, options));
    };
    inject(DestroyRef).onDestroy(() => {
      prototype.focus = focus;
      this.end();
    });
    const on = <Type extends Event>(...types: string[]) =>
      merge(...types.map((type) => fromEvent<Type>(window, type, { capture: true }))).pipe(
        takeUntilDestroyed(),
      );
    on('input', 'paste').subscribe(({ target }) => this.write(target as Node));
    on<KeyboardEvent>('keydown').subscribe((event) => this.press(event));
    on<FocusEvent>('blur').subscribe((event) => this.stay(event));
    on('focusin').subscribe(({ target }) => this.arriveAt(target as HTMLElement));
    on('pointerdown', 'click', 'submit').subscribe(() => this.end());
    on('popstate').subscribe(() => this.leadOn());
  }

  /**
   * The person goes on elsewhere by a command, or from outside the page, as with a notification. What they lead to may take
   * a moment, and gets the keyboard even if they have begun to write where they still were.
   */
  leadOn(): void {
    this.end();
    this.isAwaited = true;
    this.rest();
  }

  private end(): void {
    clearTimeout(this.pause);
    this.sentence = undefined;
    this.waiting = undefined;
    this.isAwaited = false;
  }

  private write(target: Node): void {
    const { sentence } = this;
    const field = this.document.activeElement as HTMLElement;
    // Browsers also fill in fields that nobody is writing in.
    if (field.contains(target) && field.matches(TEXT_FIELDS)) {
      const text = textOf(field);
      const dialog = sentence && sentence.text === text ? sentence.dialog : this.topDialog();
      this.sentence = { field, text, dialog };
    }
  }

  private press(event: KeyboardEvent): void {
    const { sentence } = this;
    if (!sentence) {
      return;
    }
    const isLost = this.isLost(sentence);
    if (leadsOn(event)) {
      if (event.key === 'Tab' && isLost && this.waiting) {
        // It leads to what has waited, and not past it.
        event.preventDefault();
      }
      this.goOn(isLost);
    } else if (isLost || !this.returnTo(sentence.field)) {
      event.preventDefault();
      event.stopImmediatePropagation();
      this.rest();
    } else if (event.key === 'Enter' && !EventUtils.isComposing(event)) {
      this.end();
      // What Enter leads to may take the keyboard, but no other chat that happens to show next. With Shift a composer goes
      // to the next line.
      this.sentence =
        typeof sentence.text === 'string' ? { ...sentence, isSent: !event.shiftKey } : undefined;
    }
  }

  /** A field that the page moves loses the keyboard. Nobody has left it, so it doesn't save what is half written. */
  private stay(event: FocusEvent): void {
    const { sentence } = this;
    const isTaken = event.isTrusted && !event.relatedTarget && this.document.activeElement !== event.target;
    if (isTaken && event.target === sentence?.field && !this.isLost(sentence)) {
      event.stopImmediatePropagation();
      // A range closes when what is in it leaves the page, even for a moment. Otherwise the person has left the field, as by
      // hiding the keyboard of a phone.
      const range = this.document.createRange();
      range.selectNode(sentence.field);
      queueMicrotask(() => {
        if (!range.collapsed || !this.returnTo(sentence.field)) {
          sentence.field.dispatchEvent(new FocusEvent('blur'));
        }
      });
    }
  }

  /** Some browsers don't tell that a field has lost the keyboard by being moved. */
  private returnTo(field: HTMLElement): boolean {
    if (this.document.activeElement !== field) {
      field.focus();
    }
    return this.document.activeElement === field;
  }

  private arriveAt(element: HTMLElement): void {
    const { sentence } = this;
    if (sentence && element !== sentence.field) {
      if (textOf(element) === sentence.text && element.matches(TEXT_FIELDS)) {
        this.sentence = { ...sentence, field: element };
      } else {
        this.end();
      }
    }
  }

  private ask(element: HTMLElement, focus: () => void): void {
    const text = textOf(element);
    if (this.isAwaited && element.isConnected && text !== this.sentence?.text) {
      this.end();
    }
    const { sentence } = this;
    const isFree = text === sentence?.text || (sentence?.isSent && typeof text !== 'string');
    // Nothing comes of a call for an element that isn't on the page, so it must not take another one's place.
    if (!sentence || isFree || !element.isConnected) {
      focus();
      return;
    }
    this.waiting = { element, focus };
    if (this.isLost(sentence)) {
      this.release(sentence.field);
    }
    this.rest();
  }

  /** Dictated and composed text would still go where the selection is. */
  private release(field: HTMLElement): void {
    const selection = this.document.getSelection();
    field.blur();
    if (field.contains(selection?.anchorNode ?? null)) {
      selection?.removeAllRanges();
    }
  }

  /** Whether the field has gone, lies behind a dialog, or shows another text by itself. */
  private isLost({ field, text, dialog }: Sentence): boolean {
    const top = this.topDialog();
    return !field.isConnected || textOf(field) !== text || (!!top && top !== dialog && !top.contains(field));
  }

  private topDialog(): HTMLElement | undefined {
    return [...this.document.querySelectorAll<HTMLElement>('mat-dialog-container')].at(-1);
  }

  /**
   * A dialog, heading or row gets the keyboard once the person has stopped writing. A control never does: in a dialog, that
   * gets it in its place.
   */
  private rest(): void {
    clearTimeout(this.pause);
    this.pause = setTimeout(() => {
      const { sentence, waiting } = this;
      this.isAwaited = false;
      if (sentence && waiting && this.isLost(sentence)) {
        const dialog = this.topDialog();
        if (!waiting.element.matches(CONTROLS)) {
          this.goOn(true);
        } else if (dialog) {
          this.end();
          dialog.focus();
        }
      }
    }, PAUSE_MS);
  }

  private goOn(isLost: boolean): void {
    const { waiting } = this;
    const dialog = this.topDialog();
    this.end();
    if (isLost && waiting) {
      // What lies behind a dialog can't take the keyboard.
      (!dialog || dialog.contains(waiting.element) ? waiting : dialog).focus();
    }
  }
}

/** Further signs are written with AltGr, which counts as Ctrl and Alt on Windows. */
function leadsOn(event: KeyboardEvent): boolean {
  const isCommand = (event.ctrlKey || event.metaKey) && !event.getModifierState('AltGraph');
  return isCommand ? !EDITING_KEYS.test(EventUtils.commandKey(event)) : LEADING_KEYS.test(event.key);
}

function textOf(element: Element): unknown {
  const holder = element.closest<HTMLElement>('[data-text]');
  return holder?.dataset['text'] || (holder ?? element);
}
