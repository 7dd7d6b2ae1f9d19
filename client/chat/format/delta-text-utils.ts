import { DeltaOperation, deltaToText, parseDelta } from '@common/messages/delta';

const cleaned = (text: string) => text.replaceAll('[object Object]', '');

/** A newline that ends a line of code. */
const endsCodeLine = (operation?: DeltaOperation) =>
  Boolean(operation?.attributes?.['code-block']) && operation?.insert === '\n';

/** The text of deltas, whole or parted into code and the rest, for measuring and for finding empty ones. */
export class DeltaTextUtils {
  static getTextValue(operations: readonly DeltaOperation[]): string {
    return deltaToText(operations, true);
  }

  static getUnformattedText(text: string | undefined): string | undefined {
    if (!text) {
      return undefined;
    }
    const operations = parseDelta(text);
    return cleaned(operations ? this.getTextValue(operations) : text);
  }

  /** One operation for each newline of code, however they were joined. */
  static normalizeCodeBlockOps(operations: readonly DeltaOperation[]): DeltaOperation[] {
    return operations.flatMap((operation) => {
      const { insert, attributes } = operation;
      return attributes?.['code-block'] && typeof insert === 'string' && insert.length > 1
        ? Array.from({ length: insert.split('\n').length - 1 }, () => ({ insert: '\n', attributes }))
        : [operation];
    });
  }

  static getCodeBlockText(text: string): string {
    return this.getCodeBlockTexts(text).join('\n');
  }

  static getNonCodeBlockText(text: string): string {
    const parsed = parseDelta(text);
    if (!parsed) {
      return cleaned(text);
    }
    const operations = this.normalizeCodeBlockOps(parsed);
    const kept = operations.map((operation, index) => {
      if (endsCodeLine(operation)) {
        return '';
      }
      const lines = this.getTextValue([operation]).split('\n');
      return endsCodeLine(operations[index + 1])
        ? lines
            .slice(0, -1)
            .map((line) => `${line}\n`)
            .join('')
        : lines.join('\n');
    });
    return cleaned(kept.join('')).trim();
  }

  /** Each block of code apart. */
  static getCodeBlockTexts(text: string): string[] {
    const parsed = parseDelta(text);
    if (!parsed) {
      return [cleaned(text)].filter(Boolean);
    }
    const operations = this.normalizeCodeBlockOps(parsed);
    const blocks: string[] = [];
    let lines: string[] = [];
    const close = () => {
      blocks.push(cleaned(lines.join('\n')).trim());
      lines = [];
    };
    operations.forEach((operation, index) => {
      if (!endsCodeLine(operation)) {
        if (endsCodeLine(operations[index + 1])) {
          lines.push(this.getTextValue([operation]).split('\n').at(-1) ?? '');
        }
        return;
      }
      const [next, afterNext] = operations.slice(index + 1);
      const goesOn = next && !this.getTextValue([next]).includes('\n') && endsCodeLine(afterNext);
      if (!goesOn && !endsCodeLine(next)) {
        close();
      } else if (endsCodeLine(next)) {
        lines.push('');
      }
    });
    close();
    return blocks.filter(Boolean);
  }
}
