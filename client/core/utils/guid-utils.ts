const GUID = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i;

export class GuidUtils {
  static isGuid(text: string): boolean {
    return GUID.test(text);
  }

  /** An id for use within one page of the client. It is random, but not safe enough for anything else. */
  static createGuid(): string {
    const block = () =>
      Math.floor(Math.random() * 0x10000)
        .toString(16)
        .padStart(4, '0');
    return [2, 1, 1, 1, 3].map((blocks) => Array.from({ length: blocks }, block).join('')).join('-');
  }
}
