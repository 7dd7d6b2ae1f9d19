/*
 * Draws a person as an SVG string by stacking layers, where each later one covers those before it.
 * The look picks a pair of skin tones and a hair style, and the style supplies one layer that goes
 * behind the body and one that goes over the face. Small helpers return the markup for the body,
 * ears, beard, features and glasses, or an empty string for what a look doesn't have.
 */
import { HAIR, HairStyle } from './hair';

/**
 * The first tone fills the face and the ears, the second is the shade for the neck, the inner ear
 * and the nose.
 */
const SKIN = {
  porcelain: ['#fbe0cf', '#f0c4ab'],
  light: ['#f6cfae', '#e6b08a'],
  olive: ['#e3b086', '#cf9467'],
  tan: ['#cf9566', '#b67b4c'],
  brown: ['#a56c43', '#8a5531'],
  dark: ['#7b4a2d', '#61371f'],
} as const;

/** The features of a drawn person. Everything else is the same for all, so that the pictures match. */
export interface Portrait {
  readonly ground: string;
  readonly skin: keyof typeof SKIN;
  readonly hair: HairStyle;
  /**
   * Also colours the beard and, for most hair styles, the eyebrows.
   */
  readonly hairColor: string;
  /**
   * Colours the shoulders and also the collar of a turtleneck.
   */
  readonly top: string;
  readonly collar?: 'shirt' | 'crew' | 'turtleneck' | 'hood';
  readonly glasses?: boolean;
  readonly beard?: 'full' | 'stubble' | 'moustache';
  /**
   * The colour of the earrings; without it none are drawn.
   */
  readonly earrings?: string;
}

/** A friendly flat face on a plain ground, made for small round frames. */
export function drawPortrait(look: Portrait): string {
  const [skin, shade] = SKIN[look.skin];
  const hair = HAIR[look.hair](look.hairColor);
  // The view box shows x 11 to 189 and y 5 to 183, so the shoulders, which go down to y 206, are
  // cut off by the lower edge. Earrings come after the front hair, so they stay visible with
  // styles that cover the ears.
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="11 5 178 178" width="400" height="400">
<rect width="200" height="200" fill="${look.ground}"/>
${hair.behind}
${body(look, skin, shade)}
${hair.coversEars ? '' : ears(skin, shade)}
<path d="M60 84c0-30 17-48 40-48s40 18 40 48c0 34-17 58-40 58S60 118 60 84z" fill="${skin}"/>
${beard(look)}
${features(look, shade)}
${hair.inFront}
${look.earrings ? circles(look.earrings, 4, [57, 112], [143, 112]) : ''}
${look.glasses ? glasses() : ''}
</svg>`;
}

const circles = (fill: string, radius: number, ...centers: readonly (readonly [number, number])[]) =>
  centers.map(([x, y]) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`).join('');

/**
 * These must be painted before the face: the left ear spans x 50 to 68 and the face begins at
 * about 60, so just the outer part sticks out.
 */
const ears = (skin: string, shade: string) =>
  circles(skin, 9, [59, 94], [141, 94]) + circles(shade, 4, [58, 95], [142, 95]);

function body({ top, collar = 'crew' }: Portrait, skin: string, shade: string): string {
  const shoulders = `<path d="M20 206c2-34 22-46 56-52h48c34 6 54 18 56 52z" fill="${top}"/>`;
  const neck = `<path d="M82 122h36v30c0 10-8 18-18 18s-18-8-18-18z" fill="${shade}"/>`;
  const collars = {
    crew: `<path d="M76 154c2 14 11 23 24 23s22-9 24-23l6 1c-2 18-13 29-30 29s-28-11-30-29z" fill="#0002"/>`,
    shirt: `<path d="M79 149l21 25-14 14-16-33zM121 149l-21 25 14 14 16-33z" fill="#fff"/>`,
    turtleneck: `<path d="M79 140c12 8 30 8 42 0l3 18c-14 10-34 10-48 0z" fill="${top}"/>
<path d="M76 157c14 10 34 10 48 0" fill="none" stroke="#0002" stroke-width="3"/>`,
    hood: `<path d="M70 150c-8 8-8 18-2 26 14 14 50 14 64 0 6-8 6-18-2-26-2 16-14 26-30 26s-28-10-30-26z" fill="#0002"/>`,
  };
  // A turtleneck needs the shoulders over the neck, with the collar closing the gap. With the
  // other collars the neck lies on top, so that its round end shows down to y 170.
  return collar === 'turtleneck' ? neck + shoulders + collars.turtleneck : shoulders + neck + collars[collar];
}

function features({ hairColor, hair, skin }: Portrait, shade: string): string {
  const ink = skin === 'dark' || skin === 'brown' ? '#22150e' : '#3a2a22';
  // A scarf's colour is that of cloth, so the brows take the ink colour instead; a shaved head
  // does the same.
  const brow = hair === 'scarf' || hair === 'shaved' ? ink : hairColor;
  // The cheeks get their opacity by rewriting the end of each circle tag, which relies on
  // `circles` closing its tags with "/>".
  return `${circles('#f0705a', 8, [74, 108], [126, 108]).replaceAll('/>', ' opacity=".22"/>')}
${circles(ink, 4.6, [83, 93], [117, 93])}
<g fill="none" stroke-linecap="round">
<path d="M75 81c4-4 11-5 16-2M109 79c5-3 12-2 16 2" stroke="${brow}" stroke-width="4"/>
<path d="M101 95c2 5 4 9-3 10" stroke="${shade}" stroke-width="3.5"/>
<path d="M86 116c7 9 21 9 28 0" stroke="${ink}" stroke-width="4"/>
</g>`;
}

function beard({ beard: kind, hairColor }: Portrait): string {
  // Shared by the full beard and the stubble, which is the same shape at low opacity.
  const jaw = 'M60 88c5 14 10 18 20 19 8-4 32-4 40 0 10-1 15-5 20-19 1 36-16 58-40 58S59 124 60 88z';
  switch (kind) {
    case 'full':
      return `<path d="${jaw}" fill="${hairColor}"/><path d="M84 114c8-4 24-4 32 0-4 14-28 14-32 0z" fill="#fff8"/>`;
    case 'stubble':
      return `<path d="${jaw}" fill="${hairColor}" opacity=".22"/>`;
    case 'moustache':
      return `<path d="M80 113c4-8 16-8 20-4 4-4 16-4 20 4-8 2-14 1-20-1-6 2-12 3-20 1z" fill="${hairColor}"/>`;
    case undefined:
      return '';
  }
}

const glasses = () => `<g fill="#fff3" stroke="#2b2b33" stroke-width="3.5">
<rect x="68" y="82" width="28" height="23" rx="10"/><rect x="104" y="82" width="28" height="23" rx="10"/>
<path d="M96 91c2-2 6-2 8 0M68 90l-9-2M132 90l9-2" fill="none"/></g>`;
