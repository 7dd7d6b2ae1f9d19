/** Elements of a card that do something of their own when they are clicked. */
const INTERACTIVE = 'a[href], button, input, audio, video, vyn-avatar, [tabindex="0"], [aria-haspopup]';

/** Whether a click inside a card means the card: not one on a control, and not the end of selecting a text. */
export function isForCard({ target, currentTarget }: Event): boolean {
  const card = currentTarget as Element;
  const control = target instanceof Element ? target.closest(INTERACTIVE) : null;
  const selection = getSelection();
  const hasSelected = selection?.type === 'Range' && selection.containsNode(card, true);
  return !hasSelected && !(control && card.contains(control));
}
