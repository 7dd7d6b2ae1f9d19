/**
 * The build copies the sheet there (`angular.json`). It has 3 MB, and only pages that draw from it load it.
 */
const SHEET_URL = 'assets/emoji/64.png';

/**
 * The rules behind `emojiSpriteClass`: one for each column and row of the sheet, so that drawing an emoji
 * takes two classes and no style of its own.
 */
export function writeSpriteStyles(sheetSize: number): void {
  const steps = Array.from(
    { length: sheetSize },
    (_, step) => [step, (step * 100) / (sheetSize - 1)] as const,
  );
  const style = document.createElement('style');
  style.textContent = [
    // Without classes for a cell, the background lies outside the sheet and nothing shows.
    `.qv-ql-emoji-sprite { display: inline-block; width: 22px; height: 22px; vertical-align: middle; font-size: 0; ` +
      `background: url("${SHEET_URL}") 200% 200% / ${100 * sheetSize}% ${100 * sheetSize}% no-repeat; }`,
    ...steps.map(([column, x]) => `.qv-ql-emoji-sprite.sx-${column} { background-position-x: ${x}%; }`),
    ...steps.map(([row, y]) => `.qv-ql-emoji-sprite.sy-${row} { background-position-y: ${y}%; }`),
  ].join('\n');
  document.head.append(style);
}
