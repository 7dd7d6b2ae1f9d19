/** The pictures of the emoji packs, as SVG on a canvas of 64 units. */
const svg = (content: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 64 64">${content}</svg>`;

/** Short answers on coloured tiles. */
const tile = (text: string, color: string) =>
  svg(
    `<rect x="2" y="14" width="60" height="36" rx="10" fill="${color}"/>` +
      `<text x="32" y="39.5" textLength="46" lengthAdjust="spacingAndGlyphs" text-anchor="middle" fill="#fff" ` +
      `font-family="Inter,Arial,sans-serif" font-size="21" font-weight="800">${text}</text>`,
  );

const POT =
  '<path fill="#c96f4a" d="M18 42h28l-4 18H22z"/><rect x="15" y="38" width="34" height="8" rx="3" fill="#dd8560"/>';
const petals = (color: string) =>
  [0, 72, 144, 216, 288]
    .map((turn) => `<circle cx="32" cy="11" r="7" fill="${color}" transform="rotate(${turn} 32 20)"/>`)
    .join('');

export const ANSWERS: Readonly<Record<string, string>> = {
  lgtm: tile('LGTM', '#2f8f5b'),
  wip: tile('WIP', '#b7791f'),
  fyi: tile('FYI', '#3b6fc4'),
  eta: tile('ETA?', '#7a56c2'),
  nit: tile('NIT', '#5f6b7a'),
  tbd: tile('TBD', '#c2556b'),
  thx: tile('THX', '#1f8a94'),
  afk: tile('AFK', '#8a5a3c'),
};

export const PLANTS: Readonly<Record<string, string>> = {
  sprout: svg(
    `${POT}<path fill="none" stroke="#4d9a57" stroke-width="4" d="M32 39V22"/>` +
      '<path fill="#63b86e" d="M32 25C17 26 13 17 13 9c12 0 19 5 19 16zm0-3c0-10 6-16 18-17 1 10-6 17-18 17z"/>',
  ),
  bloom: svg(
    `${POT}<path fill="none" stroke="#4d9a57" stroke-width="4" d="M32 39V24"/>` +
      `${petals('#e8789a')}<circle cx="32" cy="20" r="6" fill="#f6cf5f"/>`,
  ),
  spiky: svg(
    `<path fill="#4f9d63" d="M24 40V16a8 8 0 0 1 16 0v24zM14 20a4 4 0 0 1 8 0v12c-5 0-8-3-8-7zm36 4a4 4 0 0 0-8 0v10c5 0 8-3 8-7z"/>${POT}`,
  ),
  'thirsty-plant': svg(
    `${POT}<path fill="none" stroke="#a58b4d" stroke-width="4" d="M32 39c0-14 2-22 14-20"/>` +
      '<path fill="#c7ab62" d="M44 17c8 0 12 7 10 16-8-1-12-7-10-16z"/>' +
      '<path fill="#6bb4e8" d="M16 12c5 7 6 9 6 12a6 6 0 0 1-12 0c0-3 1-5 6-12z"/>',
  ),
  leafy: svg(
    '<path fill="#5bb06a" d="M10 54C4 24 24 6 56 8c2 32-16 52-46 46z"/>' +
      '<path fill="none" stroke="#3d8a4c" stroke-width="3" stroke-linecap="round" d="M8 58 42 22M24 41V27m0 14h14"/>',
  ),
  pollinator: svg(
    '<ellipse cx="24" cy="20" rx="10" ry="13" fill="#cfe6f5" transform="rotate(-24 24 20)"/>' +
      '<ellipse cx="40" cy="20" rx="10" ry="13" fill="#e2f1fa" transform="rotate(24 40 20)"/>' +
      '<ellipse cx="32" cy="40" rx="20" ry="14" fill="#f4c542"/>' +
      '<path fill="#4a3b2a" d="M22 28h6v24h-6zm13-1.500h6v26h-6z"/><circle cx="49" cy="37" r="2" fill="#4a3b2a"/>',
  ),
};
