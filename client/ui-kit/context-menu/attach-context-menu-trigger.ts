import { CdkContextMenuTrigger, MenuTracker } from '@angular/cdk/menu';

/**
 * Opens the menu at the pointer for right clicks inside the element. Unlike the trigger's own listener, this
 * doesn't prevent the event's default, without which the desktop's spell checker wouldn't check the word.
 */
export function attachContextMenuTrigger(
  element: HTMLElement,
  trigger: CdkContextMenuTrigger,
  tracker: MenuTracker,
): () => void {
  let watch: AbortController | undefined;
  const open = (event: MouseEvent) => {
    event.stopPropagation();
    watch?.abort();
    watch = swallowAuxiliaryClick(element.ownerDocument);
    tracker.update(trigger);
    trigger.open({ x: event.clientX, y: event.clientY });
  };
  element.addEventListener('contextmenu', open);
  return () => {
    element.removeEventListener('contextmenu', open);
    watch?.abort();
  };
}

/**
 * Releasing the button that has opened the menu would count as a click outside of it: that one event is
 * stopped.
 */
function swallowAuxiliaryClick(document: Document): AbortController {
  const watch = new AbortController();
  const options = { capture: true, signal: watch.signal };
  const swallow = (event: Event) => {
    event.stopImmediatePropagation();
    watch.abort();
  };
  document.addEventListener('auxclick', swallow, options);
  document.addEventListener('pointerdown', () => watch.abort(), options);
  return watch;
}
