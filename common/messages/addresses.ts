/**
 * Matches web addresses. Parentheses inside them have to come in pairs; any other belongs to the sentence.
 */
const WEB_ADDRESS =
  /(?<![a-z\d/@.])(?:https?:\/\/|www\.)(?=[\p{L}\p{N}[])(?:[^\s()<>"\uE000-\uE003]|\([^\s()<>"\uE000-\uE003]*\))+/giu;
/**
 * Matches e-mail addresses. All parts have a greatest length: without it, a long text without any "@" would
 * be searched to its end for each word.
 */
const MAILBOX = /(?<![a-z\d])[a-z\d][\w.+-]{0,63}@(?:[a-z\d-]{1,63}\.){1,8}[a-z]{2,63}(?![a-z\d-])/gi;

const PUNCTUATION = /[\s.,!?;:'"([\]{}\uFFFC]/;
const FORMATS = /[*_~]/;

/**
 * An address without the characters that end the sentence or, in message text, a format. A closing bracket
 * belongs to the address only if that also contains the opening one.
 */
export function withoutEnd(text: string, isMessageText = false): string {
  let unopened = text.split(')').length - text.split('(').length;
  let end = text.length;
  for (;;) {
    const last = text.charAt(end - 1);
    if (last === ')' ? unopened-- > 0 : PUNCTUATION.test(last) || (isMessageText && FORMATS.test(last))) {
      end--;
    } else if (isMessageText && last === '+' && text[end - 2] === '+') {
      end -= 2;
    } else {
      return text.slice(0, end);
    }
  }
}

/** Replaces the bare web and e-mail addresses in a text. The callback also gets the link's target. */
export function replaceAddresses(
  text: string,
  replacement: (address: string, url: string) => string,
): string {
  return text
    .replace(WEB_ADDRESS, (written) => {
      const source = withoutEnd(written, true);
      // In table cells this sign is escaped.
      const address = source.replaceAll('\\|', '|');
      const url = /^www\./i.test(address) ? `https://${address}` : address;
      return replacement(address, url) + written.slice(source.length);
    })
    .replace(MAILBOX, (address) => replacement(address, `mailto:${address}`));
}

/** Removes the escapes inside addresses in a plain text, so that the whole address is found. */
export function withWholeAddresses(text: string): string {
  return text
    .replace(/(?:https?:\/\/|www\.)(?:[^\s()[\]<>]|\([^\s()[\]<>]*\))+/gi, (address) =>
      address.replace(/\\([_~*])(?=[\w/?&=%:(])/g, '$1'),
    )
    .replace(/(?<=[a-z\d])\\([_+])(?=[\w.+\\-]{1,64}@)/gi, '$1');
}
