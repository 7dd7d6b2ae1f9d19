import { MessageActions } from '../message/actions/message-actions';

/** The letters that the menu of a message shows beside its entries; each does what its entry does. */
export function commandOfLetter(
  letter: string,
  actions: MessageActions,
  row: HTMLElement,
): (() => void) | undefined {
  const can = actions.abilities();
  const commands: Readonly<Record<string, false | (() => void)>> = {
    e: can.edit && (() => actions.edit()),
    d: can.delete && (() => actions.delete()),
    r: can.react && (() => actions.pickReaction(undefined, true, centreOf(row))),
    y: can.reply && (() => actions.reply()),
    t: can.thread !== undefined && (() => actions.openThread()),
    u: () => actions.markAsUnread(),
    p: can.pin !== undefined && (() => actions.togglePin()),
  };
  return commands[letter.toLowerCase()] || undefined;
}

function centreOf(element: HTMLElement): DOMRect {
  const { left, top, width, height } = element.getBoundingClientRect();
  return new DOMRect(left + width / 2, top + height / 2, 0, 0);
}
