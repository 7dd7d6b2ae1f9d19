/**
 * The class that carries the name of an emoji of the org, since the sanitizer removes everything but classes.
 */
export const CUSTOM_EMOJI_CLASS_PREFIX = 'qv-ql-emoji-custom-';

/** The name of a custom emoji drawn in a message. */
export function customEmojiNameOf(element: Element): string | null {
  const [name] = [...element.classList]
    .filter((one) => one.startsWith(CUSTOM_EMOJI_CLASS_PREFIX))
    .map((one) => one.slice(CUSTOM_EMOJI_CLASS_PREFIX.length))
    .filter(Boolean);
  return name ?? null;
}
