/** What may be stopped: a browser event, or a library's own that offers only one of the two. */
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

  /**
   * Whether a key writes a word that is still being composed, as in Japanese, or ends it: then it is no
   * command. Safari tells of the last one only by its code.
   */
  static isComposing(event: KeyboardEvent): boolean {
    return event.isComposing || event.keyCode === 229;
  }
}
