import { deltaToText, parseDelta } from '@common/messages/delta';

export class DeltaTextUtils {
  /** What a text of either format says, for finding empty ones. */
  static getUnformattedText(text: string | undefined): string | undefined {
    if (!text) {
      return undefined;
    }
    const operations = parseDelta(text);
    return (operations ? deltaToText(operations, true) : text).replaceAll('[object Object]', '');
  }
}
