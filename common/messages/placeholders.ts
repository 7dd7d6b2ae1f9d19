import { escapeHtml } from './html';
import { HELD_PIECE, MARKS, heldPiece } from './marks';

interface Held {
  readonly html: string;
  /** What was written, for places where it stays as written. */
  readonly source: string;
  /** What a reader of plain text sees. */
  readonly text: string;
}

/** ASCII punctuation but "|", which only means something inside tables and is left to the parser. */
const ESCAPED_CHARACTER = /\\([!-/:-@[-`{}~])/g;

/**
 * Takes finished pieces out of a text while the rest of it is worked on, so that no later step can
 * read something into them, and puts them back at the end.
 */
export class Placeholders {
  private readonly held: Held[] = [];

  hold(html: string, source: string, text = source): string {
    return heldPiece(this.held.push({ html, source, text }) - 1);
  }

  /** Our own marks, written by somebody, are characters like any other. */
  holdMarks(text: string): string {
    return text.replace(MARKS, (character) => this.hold(character, character));
  }

  /** Escaped characters mean themselves; taken out first, they settle which backslash escapes what. */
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
