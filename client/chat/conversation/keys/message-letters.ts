import { MessageActions } from '../message/actions/message-actions';

/** The letters that the menu of a message shows beside its entries; each does what its entry does. */
export function commandOfLetter(
  letter: string,
  actions: MessageActions,
  row: HTMLElement,
): (() => void) | undefined {
  const pressed = letter.toUpperCase();
  if (pressed === 'R' && actions.abilities().react) {
    return () => actions.pickReaction(undefined, true, centreOf(row));
  }
  if (pressed === 'D' && actions.abilities().delete) {
    return () => actions.confirmDeletion();
  }
  return actions.commands().find((command) => command.letter === pressed)?.run;
}

function centreOf(element: HTMLElement): DOMRect {
  const { left, top, width, height } = element.getBoundingClientRect();
  return new DOMRect(left + width / 2, top + height / 2, 0, 0);
}
