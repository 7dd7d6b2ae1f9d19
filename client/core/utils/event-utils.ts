import { commandKey } from '@common/shortcuts/command-key';

/** A browser event, or a library's own event that has only one of these methods. */
interface StoppableEvent {
  stopPropagation?(): void;
  preventDefault?(): void;
}

/** Helpers for events of the page. */
export class EventUtils {
  /** Keeps an event from reaching the elements around it and from doing what the browser would do. */
  static preventBubble(event: StoppableEvent | null | undefined): void {
    event?.stopPropagation?.();
    event?.preventDefault?.();
  }

  /** Whether a click on a link asks the browser for something else than to go there, such as a new tab. */
  static isForBrowser(event: MouseEvent): boolean {
    return event.button !== 0 || event.ctrlKey || event.metaKey || event.shiftKey || event.altKey;
  }

  /** What a key means as a command, unless it types a letter with AltGr. */
  static commandKey(event: KeyboardEvent): string {
    return event.getModifierState('AltGraph') ? event.key : commandKey(event);
  }

  /**
   * Whether the key belongs to a word that is being composed, as in Japanese, and so is no command. For the
   * key that ends the word, Safari tells only by its code.
   */
  static isComposing(event: KeyboardEvent): boolean {
    return event.isComposing || event.keyCode === 229;
  }
}
