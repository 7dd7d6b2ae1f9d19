import { CUSTOM_EMOJI_CLASS_PREFIX } from '@client/ui-kit/emoji/custom-emoji-class';
import { CustomEmoji } from '@client/ui-kit/emoji/emoji-record';

const STYLE_ID = 'halvio-custom-emoji-styles';
const IMAGE_DATA = /^data:image\/(png|gif|webp);base64,[A-Za-z0-9+/]+=*$/;

/**
 * Writes a class for each emoji of the org, because texts of messages can't contain images. Classes of emoji
 * that are gone are removed.
 */
export function writeCustomEmojiStyles(
  document: Document,
  emojis: readonly CustomEmoji[],
  serviceAddress: string,
): void {
  let style = document.getElementById(STYLE_ID);
  if (!style) {
    style = document.createElement('style');
    style.id = STYLE_ID;
    document.head.append(style);
  }
  style.textContent = customEmojiRules(emojis, serviceAddress);
}

export function customEmojiRules(emojis: readonly CustomEmoji[], serviceAddress: string): string {
  return emojis
    .flatMap(({ name, imageUrl }) => {
      const address = imageUrl && imageAddress(imageUrl, serviceAddress);
      return address ? rule(`${CUSTOM_EMOJI_CLASS_PREFIX}${name}`, address) : [];
    })
    .join('\n');
}

const rule = (className: string, address: string) =>
  `.${escaped(className, /[^\w\u0080-\uffff-]/g)} { display: inline-block; width: 22px; height: 22px; ` +
  `vertical-align: middle; background: url("${escaped(address, /["\\\s]/g)}") center / contain no-repeat; }`;

const escaped = (text: string, special: RegExp) =>
  text.replace(special, (sign) => `\\${sign.charCodeAt(0).toString(16)} `);

/** An image in the address itself, or one from the service or another safe address. */
function imageAddress(imageUrl: string, serviceAddress: string): string | undefined {
  if (IMAGE_DATA.test(imageUrl)) {
    return imageUrl;
  }
  const url = URL.parse(imageUrl, serviceAddress);
  const isSafe = url?.protocol === 'https:' || url?.origin === URL.parse(serviceAddress)?.origin;
  return url && isSafe ? url.href : undefined;
}
