/**
 * Turns four colours and a choice of head ornament into an SVG picture of a bot, returned as a
 * string. The shapes are painted in the order in which they are written, so the ground comes first
 * and the eyes and mouth lie on top of the face.
 */
export interface BotLook {
  readonly ground: string;
  readonly shell: string;
  readonly face: string;
  readonly light: string;
  /** What grows on its head. */
  readonly top: 'antenna' | 'leaf';
}

/** Draws a bot, which shouldn't look like a person. */
export function drawBot({ ground, shell, face, light, top }: BotLook): string {
  // Both ornaments are built on each call, and `top` picks one by its key, so a new ornament needs
  // an entry here as well as in the type.
  const tops = {
    antenna: `<path d="M100 52V36" stroke="${shell}" stroke-width="7"/><circle cx="100" cy="30" r="10" fill="${light}"/>`,
    leaf: `<path d="M100 54c0-14 4-24 12-30" fill="none" stroke="${shell}" stroke-width="7" stroke-linecap="round"/><path d="M108 28c4-14 20-18 34-12-2 14-18 22-34 12z" fill="${light}"/>`,
  };
  // The ornament comes before the head, which starts at y 52 and so hides the foot of the leaf's
  // stem at y 54.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 200 200" width="400" height="400">
<rect width="200" height="200" fill="${ground}"/>
${tops[top]}
<rect x="28" y="92" width="16" height="38" rx="8" fill="${shell}"/><rect x="156" y="92" width="16" height="38" rx="8" fill="${shell}"/>
<rect x="38" y="52" width="124" height="116" rx="44" fill="${shell}"/>
<rect x="54" y="74" width="92" height="70" rx="30" fill="${face}"/>
<circle cx="80" cy="102" r="8" fill="${light}"/><circle cx="120" cy="102" r="8" fill="${light}"/>
<path d="M86 120c6 8 22 8 28 0" fill="none" stroke="${light}" stroke-width="6" stroke-linecap="round"/>
</svg>`;
}
