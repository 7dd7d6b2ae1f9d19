import { Component, ElementRef, input, output, viewChild } from '@angular/core';

import { EventUtils } from '@client/core/utils/event-utils';

import { ControlKey, controlKeyOf } from './control-key';

/** What was typed before the editor was there. */
export interface EarlyText {
  readonly field: Element;
  readonly text: string;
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
      white-space: break-spaces;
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
  /** Enter was pressed. It starts a line unless the event is prevented. */
  readonly entered = output<Event>();

  private readonly field = viewChild.required<ElementRef<HTMLTextAreaElement>>('field');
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
      this.entered.emit(event);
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
    return { field, text: field.value, hadFocus: field.ownerDocument.activeElement === field };
  }
}
