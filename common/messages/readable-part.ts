import { firstPiece } from './pieces';

/**
 * The longest text that is read for formats. It is longer than anybody writes by hand; without a limit, a
 * huge message would cost time for everybody who sees it.
 */
const LONGEST = 50_000;

/** The part of a text that is searched for formats, mentions and words. */
export const readablePart = (text: string): string => firstPiece(text, LONGEST);
