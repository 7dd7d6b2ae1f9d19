import { Component, ElementRef, input, output, viewChild } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

import { ControlKey, controlKeyOf } from './control-key';

/** What was typed before the editor was there. */
export interface EarlyText {
  readonly field: Element;
  /** The text, parted where Enter was pressed. */
  readonly parts: readonly string[];
  readonly hadFocus: boolean;
}

/** Stands in the editor's place until that has loaded, so that nobody types into nothing. */
@Component({
  selector: 'halvio-early-text',
  template: `
    @if (textBefore()) {
      <p>{{ textBefore() }}</p>
    }
    <textarea
      #field
      rows="1"
      [attr.aria-label]="placeholder()"
      [class.behind]="textBefore()"
      [placeholder]="textBefore() ? '' : placeholder()"
      (compositionend)="endComposition()"
      (compositionstart)="isComposing = true"
      (input)="typed.emit(field.value)"
      (keydown)="follow($event)"
    ></textarea>
  `,
  styles: `
    :host {
      position: relative;
      display: block;
    }

    p {
      white-space: pre-wrap;
      overflow-wrap: anywhere;
    }

    // The card around the field shows the focus.
    textarea:is(*, :focus) {
      min-height: 20px;
      padding: 0;
      border: 0;
      outline: none;
      background: none;
      box-shadow: none;
      resize: none;
      field-sizing: content;
    }

    .behind {
      position: absolute;
      inset: 0;
      opacity: 0;
    }
  `,
})
export class EarlyTextComponent {
  readonly placeholder = input.required<string>();
  /** The text that the editor will show in front of what is typed here. */
  readonly textBefore = input.required<string>();
  readonly typed = output<string>();
  readonly keyPressed = output<ControlKey>();

  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
  /** What the field held each time when Enter was pressed at its end. */
  private finished: readonly string[] = [];
  protected isComposing = false;
  private compositionEnded: (() => void) | undefined;

  protected endComposition(): void {
    this.isComposing = false;
    this.compositionEnded?.();
  }

  protected follow(event: KeyboardEvent): void {
    // The Enter that ends a composed word ends no message.
    if (EventUtils.isComposing(event)) {
      return;
    }
    const { key, altKey, ctrlKey, metaKey, shiftKey } = event;
    if (key === 'Enter' && !(altKey || ctrlKey || metaKey || shiftKey)) {
      this.finished = [...this.stillFinished(), this.text()];
    }
    const controlKey = controlKeyOf(event);
    if (controlKey) {
      this.keyPressed.emit(controlKey);
    }
  }

  text(): string {
    return this.field().nativeElement.value;
  }

  clear(): void {
    this.field().nativeElement.value = '';
  }

  focus(): void {
    this.field().nativeElement.focus();
  }

  /** Waits for the end of a word that is being composed. */
  async take(): Promise<EarlyText> {
    if (this.isComposing) {
      await new Promise<void>((resolve) => (this.compositionEnded = resolve));
    }
    const field = this.field().nativeElement;
    const starts = [0, ...this.stillFinished().map(({ length }) => length + 1)];
    return {
      field,
      parts: starts.map((start, index) => field.value.slice(start, (starts[index + 1] ?? Infinity) - 1)),
      hadFocus: field.ownerDocument.activeElement === field,
    };
  }

  /** Without what has been changed since. */
  private stillFinished(): readonly string[] {
    return this.finished.filter((text) => this.text().startsWith(`${text}\n`));
  }
}
