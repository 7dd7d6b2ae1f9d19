import { UrlUtils } from '@client/core/utils/web/url-utils';

/** Whether a text is one web address and nothing else. */
export function isPastedUrl(text: string): boolean {
  return /^(?:https?:\/\/|www\.)\S+$/i.test(text) && URL.canParse(UrlUtils.normalizeUrl(text));
}
