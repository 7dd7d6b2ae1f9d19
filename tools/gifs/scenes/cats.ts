/*
 * Turns a time t into SVG markup for a set of cat cartoons, one string per call to a scene's draw
 * function. The cats share one head routine, drawn around the origin, and differ in the face
 * string and fur pair handed to it. Motion comes from plain numbers worked out from t and written
 * into coordinates, so nothing is remembered between frames. Pieces are joined in paint order,
 * later ones covering earlier ones, and reordering them changes what is hidden.
 */
import {
  INK,
  Scene,
  at,
  between,
  box,
  cheeks,
  circle,
  eyes,
  ground,
  laugh,
  line,
  oval,
  pulse,
  shape,
  swing,
  wideEyes,
} from '../scene';

/**
 * The first colour fills ears and skull, the second strokes the forehead stripes and whiskers on
 * top, so the two must differ or those marks vanish.
 */
interface Fur {
  readonly fur: string;
  readonly dark: string;
}

const GINGER: Fur = { fur: '#ffa64d', dark: '#ef7f2a' };
const GREY: Fur = { fur: '#a9b4c8', dark: '#7f8ba3' };
const BLACK: Fur = { fur: '#4d4459', dark: '#352e40' };
const CREAM: Fur = { fur: '#ffe3c2', dark: '#e9b98a' };

/** A cat's head around the origin, about 110 wide. */
function head({ fur, dark }: Fur, face: string): string {
  // side is -1 or 1 and multiplies only the x values, so one path gives both ears: the tip lands
  // at -47 or 47, at height -58 either way.
  const ear = (side: number) =>
    shape(`M${side * 50} -8L${side * 47} -58L${side * 12} -38z`, fur) +
    shape(`M${side * 43} -20L${side * 42} -46L${side * 23} -34z`, '#ff9fae');
  // These start 40 out and run to 64, past the skull's half width of 55, so the tips show against
  // the background.
  const whiskers = [-1, 1]
    .map((side) => line(`M${side * 40} 14l${side * 24} -4M${side * 40} 21l${side * 23} 4`, dark, 3))
    .join('');
  // Ears go first so that the skull covers their lower corners, and face goes last so that nothing
  // here hides it.
  return (
    ear(-1) +
    ear(1) +
    oval(0, 0, 55, 44, fur) +
    line('M-10 -40v12M0 -42v15M10 -40v12', dark, 6) +
    whiskers +
    shape('M-6 9h12l-6 7z', '#ff7d8c') +
    face
  );
}

/**
 * Two curves, each 11 wide, meet at x 0. The stroke colour is fixed to INK, so the black cat
 * repeats the path in white.
 */
const mouth = line('M-11 19q5.5 7 11 0q5.5 7 11 0', INK, 4);

export const cats: readonly Scene[] = [
  {
    title: 'Dancing Cat',
    tags: 'happy dance party yay friday celebrate',
    draw: (t) => {
      const [sway, hop] = [swing(t), pulse(t, 2)];
      // The hand height is -20 - side * sway * 34, so the arms work against each other: at sway 1
      // the right hand is at -54 and the left at 14.
      const arm = (side: number) =>
        line(
          `M${side * 26} 12Q${side * 58} ${0 - side * sway * 14} ${side * 60} ${-20 - side * sway * 34}`,
          GINGER.fur,
          18,
        );
      // The shadow shrinks by 10 * hop while the cat rises by 12 * hop, which ties the two
      // together. Tail, legs and arms come before the torso, which covers where they join.
      return (
        ground('#7c5cff') +
        [0, 1, 2, 3, 4]
          .map((i) =>
            circle(
              24 + i * 48,
              40 + 10 * swing(t, 1, i / 5),
              7,
              ['#ffd23f', '#ff7d8c', '#5ce1c6'][i % 3] ?? '',
            ),
          )
          .join('') +
        oval(120, 222, 58 - 10 * hop, 8, '#5f41db') +
        at(
          120 + 12 * sway,
          168 - 12 * hop,
          line(`M30 30Q70 ${30 - 20 * sway} 66 ${-6 - 16 * sway}`, GINGER.dark, 13) +
            line(`M-18 30v${20 + 6 * sway}M18 30v${20 - 6 * sway}`, GINGER.dark, 18) +
            arm(-1) +
            arm(1) +
            oval(0, 12, 38, 40, GINGER.fur) +
            oval(0, 20, 22, 26, '#ffe0b8') +
            at(
              0,
              -50,
              head(GINGER, at(0, -2, eyes(22, { closed: 'joy', r: 9 })) + laugh(10, 18, 12) + cheeks(36, 12)),
              { turn: -9 * sway },
            ),
          { turn: 5 * sway },
        )
      );
    },
  },
  {
    title: 'Cat Typing Fast',
    tags: 'busy work computer keyboard deadline email',
    draw: (t) => {
      // Callers subtract this from y, so a larger value lifts the paw. Phases 0 and 0.5 keep the
      // two paws out of step.
      const tap = (phase: number) => 13 * pulse(t, 6, phase);
      return (
        ground('#ffd9a0') +
        [0, 1, 2]
          .map((i) => {
            // A sawtooth from 0 towards 1, a third apart for the three symbols. Because t is
            // doubled, a whole number, t = 1 gives the same values as t = 0. Opacity reaches 0 at
            // the top, before the jump back down.
            const rise = (t * 2 + i / 3) % 1;
            return at(
              34 + i * 86,
              150 - 130 * rise,
              `<text font-family="sans-serif" font-weight="800" font-size="22" text-anchor="middle" fill="${INK}" opacity="${(0.75 * (1 - rise)).toFixed(2)}">${'#a!'[i]}</text>`,
              { turn: 20 * (i - 1) },
            );
          })
          .join('') +
        at(120, 98 + 2 * swing(t, 6), head(GREY, at(0, -3, wideEyes(22, 14, 6 * swing(t), 5)) + mouth)) +
        box(0, 186, 240, 54, '#c9854f') +
        shape('M52 196L66 150h108l14 46z', '#5b6478') +
        at(120, 172, circle(0, 0, 8, '#8e9ab3')) +
        [62, 178]
          .map(
            (x, i) =>
              oval(x, 150 - tap(i / 2), 17, 14, GREY.fur) +
              line(`M${x - 5} ${152 - tap(i / 2)}v6M${x + 5} ${152 - tap(i / 2)}v6`, GREY.dark, 3),
          )
          .join('')
      );
    },
  },
  {
    title: 'Sleepy Cat',
    tags: 'tired nap sleep monday good night zzz',
    draw: (t) => {
      // Raising the centre by 3 while the half height grows by 4 moves the back up 7 but the belly
      // down only 1, so the cat seems to stay on its cushion.
      const breath = pulse(t);
      return (
        ground('#31406b') +
        circle(196, 48, 22, '#ffe9a8') +
        circle(187, 42, 19, '#31406b') +
        oval(120, 206, 104, 24, '#e5637b') +
        oval(120, 200, 104, 22, '#ff7f95') +
        at(
          132,
          160,
          oval(0, 8 - 3 * breath, 70, 38 + 4 * breath, CREAM.fur) +
            line('M60 24Q86 40 40 42Q10 44 -20 42', CREAM.dark, 15),
        ) +
        at(
          82,
          158 + 2 * breath,
          head(CREAM, at(0, 2, eyes(22, { closed: 'sleep', r: 9 })) + mouth + cheeks(36, 14)),
          { size: 0.82, turn: -6 },
        ) +
        [0, 1, 2]
          .map((i) => {
            // The sine is 0 at both ends of the rise and 1 halfway, so a letter is invisible when
            // it wraps back to the start.
            const rise = (t + i / 3) % 1;
            return at(
              112 + 46 * rise,
              96 - 74 * rise,
              `<text font-family="sans-serif" font-weight="800" font-size="30" fill="#fff" opacity="${Math.sin(Math.PI * rise).toFixed(2)}">z</text>`,
              { size: 0.6 + 0.7 * rise },
            );
          })
          .join('')
      );
    },
  },
  {
    title: 'Cat in a Box',
    tags: 'peek hello surprise hiding boo',
    draw: (t) => {
      // Scales the lift, 190 down to 108 in y. The cat is painted before the box front, which
      // hides its lower body; the paws come after it, and only once up passes 0.5.
      const up = between(t, 0.1, 0.22) - between(t, 0.72, 0.82);
      // Counting each between as a step from 0 to 1, the gaze goes 0, -1, 1, 0. The middle step
      // needs the factor 2 to cross from one side to the other.
      const look = between(t, 0.32, 0.38) * -1 + 2 * between(t, 0.48, 0.56) - between(t, 0.64, 0.7);
      return (
        ground('#8fe0d0') +
        shape('M44 136h152v14H44z', '#9b6535') +
        at(
          120,
          190 - 82 * up,
          oval(0, 50, 40, 50, BLACK.fur) +
            head(
              BLACK,
              at(
                0,
                -2,
                [-22, 22]
                  .map((x) => oval(x, 0, 13, 14, '#ffe45c') + oval(x + 5 * look, 1, 4.5, 10, INK))
                  .join(''),
              ) + line('M-11 19q5.5 7 11 0q5.5 7 11 0', '#fff', 3),
            ),
        ) +
        box(0, 220, 240, 20, '#8fe0d0') +
        oval(120, 221, 92, 8, '#6cc4b3') +
        shape('M44 146L22 168l24 6z', '#c98a4b') +
        shape('M196 146l22 22-24 6z', '#c98a4b') +
        box(44, 146, 152, 74, '#d99a5b') +
        box(108, 146, 24, 74, '#c4813f') +
        (up > 0.5 ? [70, 170].map((x) => oval(x, 150, 15, 12 * up, BLACK.fur)).join('') : '') +
        at(164, 198, line('M-10 8v-16M-15 -3l5-6 5 6M8 8v-16M3 -3l5-6 5 6', '#9b6535', 3.5))
      );
    },
  },
  {
    title: 'Unimpressed Cat',
    tags: 'no nope judging really whatever side eye',
    rating: 'pg',
    draw: (t) => {
      const look = between(t, 0.15, 0.3) - between(t, 0.75, 0.9);
      // The last pair adds a quick blink of 0.5 on top of the half-shut rest value, and takes it
      // away again.
      const lid = 0.3 + 0.12 * look + 0.5 * between(t, 0.5, 0.54) - 0.5 * between(t, 0.56, 0.6);
      // The lid edge lies at 32 * (lid - 0.5), which maps 0 to the top of the eye, -16, and 1 to
      // its bottom, 16. At lid 0.3 that is -6.4: the fur-coloured path is 11.6 high from -18, and
      // the ink line sits on the same edge. Both formulas must change together.
      const eye = (x: number) =>
        circle(x, 0, 16, '#e9f7c9') +
        circle(x - 9 + 17 * look, 2, 7, INK) +
        `<path d="M${x - 18} -18h36v${(18 + 32 * (lid - 0.5)).toFixed(1)}h-36z" fill="${CREAM.fur}"/>` +
        line(`M${x - 17} ${(32 * (lid - 0.5)).toFixed(1)}h34`, INK, 4);
      return (
        ground('#f2789f') +
        oval(120, 236, 78, 70, CREAM.fur) +
        line('M92 240v-30M148 240v-30', CREAM.dark, 5) +
        at(120, 118, head(CREAM, at(0, -4, eye(-22) + eye(22)) + line('M-11 26q11 -8 22 0', INK, 4)), {
          size: 1.45,
          turn: 5 * look,
        })
      );
    },
  },
];
