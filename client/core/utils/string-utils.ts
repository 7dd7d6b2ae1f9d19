/** Small changes to texts. */
export class StringUtils {
  static camelToPascal(text: string): string {
    return text.charAt(0).toUpperCase() + text.slice(1);
  }

  static pascalToCamel(text: string): string {
    return text.charAt(0).toLowerCase() + text.slice(1);
  }

  /** "1 member", "3 members". */
  static count(count: number, one: string, several = `${one}s`): string {
    return `${count} ${count === 1 ? one : several}`;
  }

  /** Removes punctuation and blanks from the end of a text, before an ellipsis is added. */
  static stripTrailingPunctuation(text: string): string {
    return text.replace(/[\s.,;:!?'"“”’)\]}…-]+$/, '');
  }
}
