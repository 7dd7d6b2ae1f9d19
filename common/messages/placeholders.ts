import { escapeHtml } from './html';
import { HELD_PIECE, MARKS, heldPiece } from './marks';

interface Held {
  readonly html: string;
  /** The source of the piece, for places that show it as it was written. */
  readonly source: string;
  /** The piece in plain text. */
  readonly text: string;
}

/** All ASCII punctuation but "|", which only has a meaning in tables and is left to the parser. */
const ESCAPED_CHARACTER = /\\([!-/:-@[-`{}~])/g;

/** A text whose escaped characters stand for themselves. */
export const unescaped = (text: string) => text.replace(ESCAPED_CHARACTER, '$1');

/**
 * Takes finished pieces out of a text while the rest is being processed, so that later steps can't change
 * them, and puts them back at the end.
 */
export class Placeholders {
  private readonly held: Held[] = [];

  hold(html: string, source: string, text = source): string {
    return heldPiece(this.held.push({ html, source, text }) - 1);
  }

  /**
   * Takes out private characters that somebody has written, so that they aren't mistaken for marks of our
   * own.
   */
  holdMarks(text: string): string {
    return text.replace(MARKS, (character) => this.hold(character, character));
  }

  /**
   * Takes out escaped characters, which stand for themselves. This comes first, because it also decides which
   * backslash escapes what.
   */
  holdEscapes(text: string): string {
    return text.replace(ESCAPED_CHARACTER, (source, character: string) =>
      this.hold(escapeHtml(character), source, character),
    );
  }

  html(text: string): string {
    return this.restored(text, 'html');
  }

  source(text: string): string {
    return this.restored(text, 'source');
  }

  text(text: string): string {
    return this.restored(text, 'text');
  }

  private restored(text: string, form: keyof Held): string {
    return text.replace(HELD_PIECE, (_, index: string, written: string) => {
      const piece = this.held[Number(index)];
      if (!piece) {
        return '';
      }
      return written ? escapeHtml(this.restored(piece.source, 'source')) : this.restored(piece[form], form);
    });
  }
}
