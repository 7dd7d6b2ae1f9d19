/** The sanitizer keeps classes, so that an emoji of the org carries its name in one. */
export const CUSTOM_EMOJI_CLASS_PREFIX = 'qv-ql-emoji-custom-';

/** The name of a custom emoji drawn in a message. */
export function customEmojiNameOf(element: Element): string | null {
  const [name] = [...element.classList]
    .filter((one) => one.startsWith(CUSTOM_EMOJI_CLASS_PREFIX))
    .map((one) => one.slice(CUSTOM_EMOJI_CLASS_PREFIX.length))
    .filter(Boolean);
  return name ?? null;
}
