/** Parentheses in it come in pairs: any other belongs to the sentence. */
const WEB_ADDRESS =
  /(?<![a-z\d/@.])(?:https?:\/\/|www\.)(?=[\p{L}\p{N}[])(?:[^\s()<>"\uE000-\uE003]|\([^\s()<>"\uE000-\uE003]*\))+/giu;
/** Its parts are as long as they may be: a text without any "@" would be searched to its end for each word. */
const MAILBOX = /(?<![a-z\d])[a-z\d][\w.+-]{0,63}@(?:[a-z\d-]{1,63}\.){1,8}[a-z]{2,63}(?![a-z\d-])/gi;

const PUNCTUATION = /[\s.,!?;:'"([\]{}\uFFFC]/;
const FORMATS = /[*_~]/;

/**
 * An address without what ends the sentence or, in message text, a format. A bracket belongs to the address when it
 * has opened that itself.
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

/** Bare addresses of pages and people, with where they lead. */
export function replaceAddresses(
  text: string,
  replacement: (address: string, url: string) => string,
): string {
  return text
    .replace(WEB_ADDRESS, (written) => {
      const address = withoutEnd(written, true);
      const url = /^www\./i.test(address) ? `https://${address}` : address;
      return replacement(address, url) + written.slice(address.length);
    })
    .replace(MAILBOX, (address) => replacement(address, `mailto:${address}`));
}

/** Addresses that stand in plain text as the writer escapes it. */
export function withWholeAddresses(text: string): string {
  return text
    .replace(/(?:https?:\/\/|www\.)(?:[^\s()[\]<>]|\([^\s()[\]<>]*\))+/gi, (address) =>
      address.replace(/\\([_~*])(?=[\w/?&=%:(])/g, '$1'),
    )
    .replace(/(?<=[a-z\d])\\([_+])(?=[\w.+\\-]{1,64}@)/gi, '$1');
}
