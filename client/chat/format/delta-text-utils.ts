import { deltaToText, parseDelta } from '@common/messages/delta';

export class DeltaTextUtils {
  /** The plain text of a message in either format, by which empty ones are found. */
  static getUnformattedText(text: string | undefined): string | undefined {
    if (!text) {
      return undefined;
    }
    const operations = parseDelta(text);
    return (operations ? deltaToText(operations, true) : text).replaceAll('[object Object]', '');
  }
}
