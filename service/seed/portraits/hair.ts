/** Hair in two layers: one behind the body, one over the forehead. */
interface Hair {
  readonly behind: string;
  readonly inFront: string;
  readonly coversEars?: boolean;
}

const path = (fill: string, d: string) => `<path d="${d}" fill="${fill}"/>`;

const CAP = 'M57 92c-6-40 14-64 43-64s49 24 43 64';

export const HAIR = {
  /** Short, combed to one side. */
  short: (color: string): Hair => ({
    behind: '',
    inFront: path(color, `${CAP}c-3-14-8-22-14-27-16 4-36 0-50-9-6 10-14 18-22 36z`),
  }),
  /** Short sides, volume on top. */
  quiff: (color: string): Hair => ({
    behind: '',
    inFront: path(
      color,
      'M58 90c-5-22-2-38 8-46 2-16 24-24 44-20 22 2 36 18 34 40-1 10-1 18-2 26-3-10-6-18-10-24-20 4-46 2-60-8-8 8-12 18-14 32z',
    ),
  }),
  /** To the chin, with a fringe. */
  bob: (color: string): Hair => ({
    behind: path(
      color,
      'M100 24c-38 0-54 28-52 66 1 24 2 38 0 48 14 8 90 8 104 0-2-10-1-24 0-48 2-38-14-66-52-66z',
    ),
    inFront: path(color, `${CAP}c-4-6-6-12-8-18-24 8-50 6-68-2-4 6-8 12-10 20z`),
    coversEars: true,
  }),
  /** Over the shoulders, parted in the middle. */
  long: (color: string): Hair => ({
    behind: path(color, 'M100 24c-38 0-54 28-52 64 2 40-4 68-12 88h128c-8-20-14-48-12-88 2-36-14-64-52-64z'),
    inFront: path(color, 'M56 100c-6-48 14-72 44-72s50 24 44 72c-4-30-20-42-44-58-24 16-40 28-44 58z'),
    coversEars: true,
  }),
  /** Long and wavy, parted at the side. */
  wavy: (color: string): Hair => ({
    behind: path(
      color,
      'M100 24c-40 0-58 26-54 56 2 14-10 20-8 36 1 12-8 18-4 32 4 12 18 14 30 12h72c12 2 26 0 30-12 4-14-5-20-4-32 2-16-10-22-8-36 4-30-14-56-54-56z',
    ),
    inFront: path(
      color,
      'M56 98c-6-46 14-70 44-70s50 24 44 70c-3-22-14-34-30-42-8-4-14-8-18-14-8 22-32 26-40 56z',
    ),
    coversEars: true,
  }),
  /** Tied up on top. */
  bun: (color: string): Hair => ({
    behind: `<circle cx="100" cy="27" r="17" fill="${color}"/>`,
    inFront: path(color, `${CAP}c-4-20-20-32-43-32S61 72 57 92z`),
  }),
  /** A round cloud of curls. */
  curls: (color: string): Hair => ({
    behind: `<g fill="${color}"><circle cx="100" cy="66" r="54"/><circle cx="52" cy="74" r="20"/><circle cx="148" cy="74" r="20"/><circle cx="56" cy="102" r="17"/><circle cx="144" cy="102" r="17"/></g>`,
    inFront: `<g fill="${color}"><circle cx="70" cy="48" r="17"/><circle cx="90" cy="40" r="18"/><circle cx="112" cy="40" r="18"/><circle cx="131" cy="49" r="16"/></g>`,
    coversEars: true,
  }),
  /** Curls on top, short at the sides. */
  crop: (color: string): Hair => ({
    behind: '',
    inFront: `${path(color, `${CAP}c-3-16-8-24-16-28H73c-8 4-13 12-16 28z`)}<g fill="${color}"><circle cx="70" cy="46" r="14"/><circle cx="88" cy="36" r="15"/><circle cx="110" cy="35" r="15"/><circle cx="130" cy="45" r="14"/></g>`,
  }),
  /** Next to nothing. */
  shaved: (color: string): Hair => ({
    behind: '',
    inFront: `<path d="M60 88c-2-34 16-52 40-52s42 18 40 52c-5-18-16-28-40-28S65 70 60 88z" fill="${color}" opacity=".5"/>`,
  }),
  /** A scarf around head and neck. */
  scarf: (color: string): Hair => ({
    behind: path(
      color,
      'M100 20c-42 0-58 32-54 74 2 26-6 44-22 62 30 20 122 20 152 0-16-18-24-36-22-62 4-42-12-74-54-74z',
    ),
    inFront: `<path d="M100 20c-42 0-58 32-54 74 2 36 10 66 54 92 44-26 52-56 54-92 4-42-12-74-54-74zm0 26c24 0 36 16 36 42 0 30-14 52-36 52S64 118 64 88c0-26 12-42 36-42z" fill="${color}" fill-rule="evenodd"/><path d="M60 122c8 26 36 44 86 42" fill="none" stroke="#0002" stroke-width="4"/>`,
    coversEars: true,
  }),
} satisfies Record<string, (color: string) => Hair>;

export type HairStyle = keyof typeof HAIR;
